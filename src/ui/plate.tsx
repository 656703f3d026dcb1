import type { ReactNode } from "react";
import { classNames } from "./class-names";
import type { Tone } from "./tone";

const TONES: Readonly<Record<Tone, string>> = {
  accent: "bg-accent-tint text-accent-text",
  warning: "bg-warning-tint text-warning",
  danger: "bg-danger-tint text-danger",
  success: "bg-success-tint text-success",
};

/** Use "small" inline, "medium" in a row and "large" in a card header. */
const SIZES = { small: "size-5 rounded-sm", medium: "size-7 rounded-sm", large: "size-8 rounded-md" };

export interface PlateProps {
  /** Set it if the icon shows a status; omit it for a neutral background. */
  readonly tone?: Tone;
  readonly size?: keyof typeof SIZES;
  readonly children: ReactNode;
}

/** A tile behind an icon. Hidden from screen readers, so put the meaning in text beside it. */
export function Plate({ tone, size = "small", children }: PlateProps) {
  return (
    <span
      aria-hidden="true"
      className={classNames(
        "grid flex-none place-items-center",
        SIZES[size],
        tone ? TONES[tone] : "bg-raised text-ink-secondary",
      )}
    >
      {children}
    </span>
  );
}
