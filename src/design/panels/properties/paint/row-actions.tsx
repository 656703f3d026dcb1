import { ChevronDown, ChevronUp, Minus } from "lucide-react";
import type { ReactNode } from "react";
import { IconToggle } from "../../controls/choice-fields";

interface RowActionsProps {
  readonly what: "fill" | "border";
  readonly index: number;
  readonly count: number;
  readonly onMove: (to: number) => void;
  readonly onRemove: () => void;
  /** Additional buttons, which are shown before the remove button. */
  readonly children?: ReactNode;
}

export function RowActions({ what, index, count, onMove, onRemove, children }: RowActionsProps) {
  return (
    <div className="flex flex-none items-center [&_button]:size-6">
      {count > 1 && (
        <>
          <IconToggle label="Move up" icon={<ChevronUp />} disabled={index === 0} onClick={() => onMove(index - 1)} />
          <IconToggle
            label="Move down"
            icon={<ChevronDown />}
            disabled={index === count - 1}
            onClick={() => onMove(index + 1)}
          />
        </>
      )}
      {children}
      <IconToggle label={`Remove ${what}`} icon={<Minus />} onClick={onRemove} />
    </div>
  );
}
