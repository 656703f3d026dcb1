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

/** Something that was found, for the pointer. The field has the focus and answers the keys. */
export function FinderOption({ id, isHighlighted, onHover, onClick, className, children }: FinderOptionProps) {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the field answers the keys
    // biome-ignore lint/a11y/useFocusableInteractive: the field has the focus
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
