import { ChevronRight } from "lucide-react";
import { type ReactNode, useState } from "react";
import { classNames } from "@/ui/class-names";

export interface FoldProps {
  /** The line that is always seen. */
  readonly summary: ReactNode;
  /** What the line is called, where its words alone do not say enough. */
  readonly label?: string;
  readonly testId?: string;
  readonly className?: string;
  readonly children: ReactNode;
}

/** A line that opens. What is inside is drawn only while it is open. */
export function Fold({ summary, label, testId, className, children }: FoldProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <details data-testid={testId} onToggle={(event) => setOpen(event.currentTarget.open)}>
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: not every screen reader tells the state of a summary */}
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
