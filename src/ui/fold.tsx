import { ChevronRight } from "lucide-react";
import { type ReactNode, useState } from "react";
import { classNames } from "./class-names";

export interface FoldProps {
  /** The always-visible header. */
  readonly summary: ReactNode;
  /** The header's ARIA label, if its text is not descriptive enough. */
  readonly label?: string;
  readonly testId?: string;
  readonly className?: string;
  readonly children: ReactNode;
}

/** A disclosure that renders its children only while it is open. */
export function Fold({ summary, label, testId, className, children }: FoldProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <details data-testid={testId} onToggle={(event) => setOpen(event.currentTarget.open)}>
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: some screen readers need aria-expanded here */}
      <summary
        aria-label={label}
        aria-expanded={isOpen}
        className={classNames("flex w-fit max-w-full list-none items-center rounded-sm text-ink-secondary", className)}
      >
        {summary}
        <ChevronRight className={classNames("size-3 text-ink-tertiary transition-transform", isOpen && "rotate-90")} />
      </summary>
      {isOpen && children}
    </details>
  );
}
