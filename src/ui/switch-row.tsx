import type { ReactNode } from "react";
import { Switch, type SwitchProps } from "./switch";

export interface SwitchRowProps extends SwitchProps {
  readonly title: string;
  readonly subtitle: ReactNode;
}

/** A setting that is on or off. Its switch stays on the right even in a narrow window. */
export function SwitchRow({ title, subtitle, ...switchProps }: SwitchRowProps) {
  return (
    <div className="flex items-start gap-4">
      <div className="min-w-0 flex-1">
        <p className="font-medium">{title}</p>
        <p className="mt-0.5 text-ink-secondary text-sm">{subtitle}</p>
      </div>
      <div className="flex h-5 items-center">
        <Switch aria-label={title} {...switchProps} />
      </div>
    </div>
  );
}
