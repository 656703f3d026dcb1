import type { ReactNode } from "react";
import { classNames } from "@/ui/class-names";

export interface FinderOptionProps {
  readonly id: string;
  readonly isHighlighted: boolean;
  readonly onHover: () => void;
  readonly onClick: () => void;
  readonly className?: string;
  readonly children: ReactNode;
}

/** One clickable result in a `FinderPanel`, whose search field keeps focus and handles the keys. */
export function FinderOption({ id, isHighlighted, onHover, onClick, className, children }: FinderOptionProps) {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the search field handles the keys
    // biome-ignore lint/a11y/useFocusableInteractive: the search field keeps focus
    <div
      id={id}
      role="option"
      aria-selected={isHighlighted}
      onMouseMove={onHover}
      onClick={onClick}
      className={classNames("flex min-w-0 cursor-default", isHighlighted && "bg-raised", className)}
    >
      {children}
    </div>
  );
}
