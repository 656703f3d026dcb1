import { revealHiddenText } from "@shared/values/reveal-hidden-text";
import type { ChangedLine } from "@/lib/approvals/proposed-change";
import { classNames } from "@/ui/class-names";

export interface RequestDetailProps {
  readonly text: string;
  /** The ARIA label. */
  readonly label: string;
  readonly className?: string;
  /** The change that the request would make, shown below the text. */
  readonly change?: readonly ChangedLine[];
}

/** 12.5 lines: the half line shows that there is more to scroll to. */
const HEIGHT = "max-h-[min(15.375rem,40dvh)]";

/** The full, verbatim text of a request. Long text scrolls, also by keyboard. */
export function RequestDetail({ text, label, className = HEIGHT, change }: RequestDetailProps) {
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
      {change && (
        <div className="-mx-3 mt-1.5">
          {change.map(({ sign, text: line }, index) => (
            <div
              // biome-ignore lint/suspicious/noArrayIndexKey: the lines have no identity and never move
              key={index}
              className={classNames("px-3", sign === "+" && "bg-diff-added", sign === "-" && "bg-diff-removed")}
            >
              {sign} {line}
            </div>
          ))}
        </div>
      )}
    </section>
  );
}
