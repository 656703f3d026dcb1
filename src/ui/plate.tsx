import type { ReactNode } from "react";
import { classNames } from "./class-names";
import type { Tone } from "./tone";

const TONES: Readonly<Record<Tone, string>> = {
  accent: "bg-accent-tint text-accent-text",
  warning: "bg-warning-tint text-warning",
  danger: "bg-danger-tint text-danger",
  success: "bg-success-tint text-success",
};

/** "small" stands in a line of text, "medium" in a row, "large" at the head of a card. */
const SIZES = { small: "size-5 rounded-sm", medium: "size-7 rounded-sm", large: "size-8 rounded-md" };

export interface PlateProps {
  /** Without it, the icon stands for a kind and not for a state. */
  readonly tone?: Tone;
  readonly size?: keyof typeof SIZES;
  readonly children: ReactNode;
}

/** The ground of an icon. What it says must also stand beside it in words. */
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
