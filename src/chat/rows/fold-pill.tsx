import { ChevronRight } from "lucide-react";
import { type ReactNode, useState } from "react";
import { classNames } from "@/ui/class-names";

export interface FoldPillProps {
  /** The pill's label. */
  readonly summary: ReactNode;
  readonly title?: (isOpen: boolean) => string | undefined;
  /** Changing it to true expands the group. Only the user can collapse it again. */
  readonly forceOpen?: boolean;
  /** Shown while the group is collapsed. */
  readonly preview?: ReactNode;
  readonly children: () => ReactNode;
}

/** A collapsible group of rows. Collapsed pills sit side by side on one line. */
export function FoldPill({ summary, title, forceOpen = false, preview, children }: FoldPillProps) {
  const [isOpen, setOpen] = useState(forceOpen);
  const [wasForced, setForced] = useState(forceOpen);
  if (forceOpen !== wasForced) {
    setForced(forceOpen);
    if (forceOpen) setOpen(true);
  }
  return (
    <div className={classNames("min-w-0 max-w-full", (isOpen || preview !== undefined) && "w-full")}>
      <button
        type="button"
        aria-expanded={isOpen}
        title={title?.(isOpen)}
        className="flex h-chip max-w-full items-center gap-1.5 rounded-full px-2.5 text-ink-secondary text-sm inset-ring inset-ring-hairline transition-colors hover:bg-raised hover:text-ink"
        onClick={() => setOpen(!isOpen)}
      >
        {summary}
        <ChevronRight className={classNames("size-3 transition-transform", isOpen && "rotate-90")} />
      </button>
      {isOpen ? (
        <div className="mt-3 ml-2.25 flex flex-col gap-3.5 border-l border-l-(--line) pl-5">{children()}</div>
      ) : (
        preview
      )}
    </div>
  );
}
