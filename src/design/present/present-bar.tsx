import { ChevronLeft, ChevronRight, RotateCcw, Undo2, X } from "lucide-react";
import type { ReactNode } from "react";
import { IconButton } from "@/ui";
import { ToolbarSeparator } from "../chrome/header-bar";

interface PresentBarProps {
  readonly name: string;
  /** The board's position in the page, counted from 1; 0 if there is no board. */
  readonly position: number;
  readonly count: number;
  readonly canGoBack: boolean;
  readonly onStep: (direction: 1 | -1) => void;
  readonly onBack: () => void;
  readonly onRestart: () => void;
  readonly onClose: () => void;
}

export function PresentBar({ name, position, count, canGoBack, onStep, onBack, onRestart, onClose }: PresentBarProps) {
  return (
    <div className="z-10 flex h-14 flex-none justify-center pt-2.5">
      <div className="flex h-9 items-center gap-0.5 rounded-full bg-card ps-4 pe-1 shadow-md">
        <span role="status" className="flex items-baseline gap-2 pe-2">
          <span title={name} className="max-w-55 truncate font-medium">
            {name}
          </span>{" "}
          {position > 0 && (
            <span className="text-ink-secondary text-sm tabular-nums">
              {position} of {count}
            </span>
          )}
        </span>
        <BarButton
          label="Previous board (←)"
          icon={<ChevronLeft />}
          disabled={position <= 1}
          onClick={() => onStep(-1)}
        />
        <BarButton
          label="Next board (→)"
          icon={<ChevronRight />}
          disabled={position === count}
          onClick={() => onStep(1)}
        />
        <BarButton label="Back (Backspace)" icon={<Undo2 />} disabled={!canGoBack} onClick={onBack} />
        <BarButton label="Restart" icon={<RotateCcw />} disabled={position === 0} onClick={onRestart} />
        <ToolbarSeparator />
        <BarButton label="Leave (Esc)" icon={<X />} onClick={onClose} />
      </div>
    </div>
  );
}

interface BarButtonProps {
  readonly label: string;
  readonly icon: ReactNode;
  readonly disabled?: boolean;
  readonly onClick: () => void;
}

/**
 * A toolbar button. It uses `aria-disabled`, because a `disabled` button would lose the focus, and keyboard shortcuts
 * would stop working.
 */
function BarButton({ disabled, ...buttonProps }: BarButtonProps) {
  return <IconButton aria-disabled={disabled} className="rounded-full! aria-disabled:opacity-45" {...buttonProps} />;
}
