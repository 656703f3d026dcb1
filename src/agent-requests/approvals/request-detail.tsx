import { classNames } from "@/ui/class-names";

export interface RequestDetailProps {
  readonly text: string;
  /** The ARIA label. */
  readonly label: string;
  readonly className?: string;
}

/** 12.5 lines: the half line shows that there is more to scroll to. */
const HEIGHT = "max-h-[min(15.375rem,40dvh)]";

/** The full, verbatim text of a request. Long text scrolls, also by keyboard. */
export function RequestDetail({ text, label, className = HEIGHT }: RequestDetailProps) {
  if (!text) return null;
  return (
    <section
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it must be focusable to scroll by keyboard
      tabIndex={0}
      aria-label={label}
      dir="ltr"
      className={classNames(
        "wrap-anywhere overflow-auto whitespace-pre-wrap rounded-md bg-inset px-3 py-2 font-mono text-sm leading-4.75",
        className,
      )}
    >
      {revealHiddenText(text)}
    </section>
  );
}

/**
 * Collapses runs of blank lines, which could push the end of a command out of view, and escapes bidi controls, which
 * could disguise it.
 */
export function revealHiddenText(text: string): string {
  return text
    .replace(/\n(?:[^\S\n]*\n){3,}/g, "\n⋮\n")
    .replace(/[\u202a-\u202e\u2066-\u2069]/g, (mark) => `\\u${mark.charCodeAt(0).toString(16)}`);
}
