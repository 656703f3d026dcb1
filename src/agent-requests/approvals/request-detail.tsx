import { classNames } from "@/ui/class-names";

export interface RequestDetailProps {
  readonly text: string;
  /** Its accessible name. */
  readonly label: string;
  readonly className?: string;
}

/** Twelve lines and a half: the one that is cut shows that there is more to read. */
const HEIGHT = "max-h-[min(15.375rem,40dvh)]";

/** What a request is about, word for word and to the end. A long text scrolls, by keyboard too. */
export function RequestDetail({ text, label, className = HEIGHT }: RequestDetailProps) {
  if (!text) return null;
  return (
    <section
      // biome-ignore lint/a11y/noNoninteractiveTabindex: otherwise the keyboard could not scroll it
      tabIndex={0}
      aria-label={label}
      dir="ltr"
      className={classNames(
        "wrap-anywhere overflow-auto whitespace-pre-wrap rounded-md bg-inset px-3 py-2 font-mono text-sm leading-4.75",
        className,
      )}
    >
      {withNothingHidden(text)}
    </section>
  );
}

/** Many empty lines would push the end out of sight, and marks that turn text around would make it read as another. */
export function withNothingHidden(text: string): string {
  return text
    .replace(/\n(?:[^\S\n]*\n){3,}/g, "\n⋮\n")
    .replace(/[\u202a-\u202e\u2066-\u2069]/g, (mark) => `\\u${mark.charCodeAt(0).toString(16)}`);
}
