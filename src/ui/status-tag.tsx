import type { ReactNode } from "react";
import { classNames } from "./class-names";
import type { Tone } from "./tone";

const TAG_TONES: Readonly<Record<Tone, string>> = {
  accent: "bg-accent-tint",
  warning: "bg-warning-tint",
  danger: "bg-danger-tint",
  success: "bg-success-tint",
};

/** A small label for a status of one or two words. */
export function StatusTag({ tone, children }: { readonly tone?: Tone; readonly children: ReactNode }) {
  return (
    <span
      className={classNames(
        "flex-none rounded-full px-2 py-0.5 font-medium text-xs",
        tone ? TAG_TONES[tone] : "bg-raised text-ink-secondary",
      )}
    >
      {children}
    </span>
  );
}
