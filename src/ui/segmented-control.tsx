import type { KeyboardEvent, ReactNode } from "react";
import { itemIndexForKey } from "@/lib/overlays/menu-keys";
import { classNames } from "./class-names";

export interface SegmentedControlProps<Value extends string> {
  /** The accessible name of the group. */
  readonly label: string;
  readonly options: readonly {
    readonly value: Value;
    readonly label: ReactNode;
    /** The tooltip, and the accessible name of an option whose label is an icon. */
    readonly title?: string;
    /** Uses the danger colour while the option is chosen. */
    readonly isDanger?: boolean;
  }[];
  readonly value: Value;
  readonly onChange: (value: Value) => void;
  /** Use "tablist" if the choice switches the content below. */
  readonly role?: "radiogroup" | "tablist";
  /** Use "tiles" for options with a picture, and "dense" for a full-width row in a side panel. */
  readonly variant?: "compact" | "dense" | "tiles";
}

const STYLES = {
  compact: {
    group:
      "inline-flex max-w-full flex-none gap-0.5 overflow-x-auto rounded-md bg-inset p-0.5 inset-ring inset-ring-hairline",
    option: "h-[calc(var(--spacing-button)-4px)] flex-none rounded-sm px-2.5",
    chosen: "bg-raised-hover",
  },
  dense: {
    group: "grid h-control auto-cols-fr grid-flow-col gap-0.5 rounded-sm bg-inset p-0.5 text-sm",
    option: "grid place-items-center rounded-xs",
    chosen: "bg-raised-hover",
  },
  tiles: {
    group: "grid auto-cols-fr grid-flow-col gap-2",
    option: "flex flex-col items-center gap-2 rounded-lg p-3 hover:bg-raised",
    chosen: "inset-ring-2 inset-ring-accent",
  },
};

const VERTICAL_KEYS: Readonly<Record<string, string>> = { ArrowLeft: "ArrowUp", ArrowRight: "ArrowDown" };

/** One choice among a few options that are all visible. It is one tab stop; the arrow keys change the choice. */
export function SegmentedControl<Value extends string>({
  label,
  options,
  value,
  onChange,
  role = "radiogroup",
  variant = "compact",
}: SegmentedControlProps<Value>) {
  const styles = STYLES[variant];
  const current = options.findIndex((option) => option.value === value);
  function moveChoice(event: KeyboardEvent<HTMLElement>) {
    const index = itemIndexForKey(VERTICAL_KEYS[event.key] ?? event.key, current, options.length) ?? -1;
    const next = options[index];
    if (!next) return;
    event.preventDefault();
    event.currentTarget.querySelectorAll("button")[index]?.focus();
    onChange(next.value);
  }
  return (
    <div className={styles.group} {...{ role, "aria-label": label, onKeyDown: moveChoice }}>
      {options.map((option, index) => {
        const isChosen = option.value === value;
        const chosenStyle = option.isDanger ? "bg-danger text-danger-ink" : styles.chosen;
        return (
          <button
            key={option.value}
            type="button"
            {...(role === "tablist"
              ? { role: "tab", "aria-selected": isChosen }
              : { role: "radio", "aria-checked": isChosen })}
            title={option.title}
            tabIndex={index === Math.max(current, 0) ? 0 : -1}
            className={classNames(
              "font-medium -outline-offset-2 transition-colors",
              styles.option,
              isChosen ? chosenStyle : "text-ink-secondary hover:text-ink",
            )}
            onClick={() => onChange(option.value)}
          >
            {option.label}
          </button>
        );
      })}
    </div>
  );
}
