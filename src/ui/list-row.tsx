import type { ReactNode } from "react";
import { classNames } from "./class-names";

export interface ListRowProps {
  readonly icon?: ReactNode;
  readonly label: ReactNode;
  readonly hint?: ReactNode;
  /** Makes the row a button. */
  readonly onClick?: () => void;
  readonly active?: boolean;
  /**
   * Content at the end of the row, such as a control. Without `onClick`, a press anywhere on the row activates this
   * control.
   */
  readonly children?: ReactNode;
}

/** A touch-sized row for sheets and phone lists. */
export function ListRow({ icon, label, hint, onClick, active = false, children }: ListRowProps) {
  const look = "flex min-h-12 w-full items-center gap-3.5 rounded-lg px-3 py-1.5 text-start text-lg";
  const content = (
    <>
      {icon && (
        <span className={classNames("flex-none", active ? "text-accent-text" : "text-ink-secondary")}>{icon}</span>
      )}
      <span className="min-w-0 flex-1">
        <span className="block truncate">{label}</span>
        {hint && <span className="wrap-anywhere line-clamp-2 text-ink-secondary text-sm">{hint}</span>}
      </span>
      {children}
    </>
  );
  const pressable = classNames(look, "-outline-offset-2 transition-colors hover:bg-raised active:bg-raised-hover");
  if (!onClick && !children) return <div className={look}>{content}</div>;
  // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children
  if (!onClick) return <label className={pressable}>{content}</label>;
  return (
    <button type="button" className={pressable} onClick={onClick}>
      {content}
    </button>
  );
}
