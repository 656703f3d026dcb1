import { type ReactNode, useId } from "react";
import { classNames } from "@/ui/class-names";

interface TileGroupProps {
  readonly title: string;
  readonly note?: string;
  /** Classes that set the number of columns. */
  readonly className: string;
  readonly children: ReactNode;
}

export function TileGroup({ title, note, className, children }: TileGroupProps) {
  const titleId = useId();
  return (
    <fieldset aria-labelledby={titleId} className="min-w-0">
      <div className="mb-1.5 flex justify-between gap-2 text-ink-secondary text-sm">
        <span id={titleId} className="font-medium">
          {title}
        </span>
        {note}
      </div>
      <div className={classNames("grid gap-1", className)}>{children}</div>
    </fieldset>
  );
}

interface TileProps {
  readonly label: string;
  readonly title: string;
  readonly pressed?: boolean;
  readonly onClick: () => void;
  readonly children: ReactNode;
}

/** A choice that is shown as a picture. */
export function Tile({ label, title, pressed, onClick, children }: TileProps) {
  return (
    <button
      type="button"
      aria-label={label}
      aria-pressed={pressed}
      title={title}
      className="relative grid place-items-center rounded-md py-1.5 transition-colors enabled:hover:bg-raised disabled:opacity-45 aria-pressed:inset-ring-2 aria-pressed:inset-ring-accent"
      onClick={onClick}
    >
      {children}
    </button>
  );
}
