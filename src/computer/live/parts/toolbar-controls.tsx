import { capitalize } from "@shared/values/capitalize";
import type { ReactNode } from "react";

interface PortalToolbarButtonProps {
  readonly label: string;
  /** If missing, the button is disabled. */
  readonly onClick?: () => void;
  readonly pressed?: boolean;
  readonly icon: ReactNode;
}

/** A toolbar button whose colours follow its window, which is dark or light. */
export function PortalToolbarButton({ label, onClick, pressed, icon }: PortalToolbarButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      aria-pressed={pressed}
      disabled={!onClick}
      className="grid h-6.5 min-w-7 flex-none place-items-center rounded-sm text-ink-secondary enabled:hover:bg-ink/10 disabled:opacity-35 aria-pressed:bg-ink/15 aria-pressed:text-ink"
      onClick={onClick}
    >
      {icon}
    </button>
  );
}

interface ToolbarSwitchProps<Value extends string> {
  readonly label: string;
  readonly options: readonly { readonly value: Value; readonly title?: string }[];
  readonly chosen: Value;
  readonly onChoose: (value: Value) => void;
}

export function ToolbarSwitch<Value extends string>({ label, options, chosen, onChoose }: ToolbarSwitchProps<Value>) {
  return (
    <fieldset aria-label={label} className="flex flex-none rounded-sm bg-ink/8 p-px">
      {options.map(({ value, title }) => (
        <button
          key={value}
          type="button"
          title={title}
          aria-pressed={value === chosen}
          className="rounded-xs px-2.5 py-0.5 text-ink-secondary text-sm aria-pressed:bg-ink/15 aria-pressed:text-ink"
          onClick={() => onChoose(value)}
        >
          {capitalize(value)}
        </button>
      ))}
    </fieldset>
  );
}
