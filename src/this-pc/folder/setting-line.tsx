import type { ReactNode } from "react";
import { Plate } from "@/ui";

export interface SettingLineProps {
  readonly icon: ReactNode;
  readonly title: string;
  readonly detail: ReactNode;
  /** The tooltip of the detail. */
  readonly hint?: string;
  /** Controls at the end of the line. */
  readonly children?: ReactNode;
}

/** A line of a menu with controls of its own, aligned with the menu items around it. */
export function SettingLine({ icon, title, detail, hint, children }: SettingLineProps) {
  return (
    <div className="flex min-h-9 gap-2.25 px-2 py-1.5">
      <Plate size="medium">{icon}</Plate>
      <div className="min-w-0 flex-1 self-center">
        <div>{title}</div>
        <div title={hint} className="wrap-anywhere text-ink-secondary text-sm">
          {detail}
        </div>
      </div>
      {children && <div className="flex flex-none items-center gap-1 self-center">{children}</div>}
    </div>
  );
}
