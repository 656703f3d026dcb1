import { ChevronDown } from "lucide-react";
import { useId } from "react";
import { IconButton, MenuItem, PopoverMenu, Switch, usePopover } from "@/ui";
import type { IconButtonProps } from "@/ui/button";
import { classNames } from "@/ui/class-names";
import { optionLabel } from "../../model/css-values";
import { MIXED } from "../../model/mixed-style";
import { FIELD_BOX, FieldLabel } from "./field-box";

const MENU_WIDTH = 200;

export function IconToggle({
  active,
  ...buttonProps
}: Omit<IconButtonProps, "pressed"> & { readonly active?: boolean }) {
  return <IconButton pressed={active} {...buttonProps} />;
}

export interface DropdownFieldProps {
  /** The accessible name. */
  readonly label: string;
  readonly value: string;
  readonly options: readonly { readonly value: string; readonly label: string; readonly detail?: string }[];
  /** Whether only the chevron is shown, for a menu at the end of another field. */
  readonly compact?: boolean;
  readonly onChange: (value: string) => void;
}

export function DropdownField({ label, value, options, compact = false, onChange }: DropdownFieldProps) {
  const menu = usePopover();
  const shown = options.find((option) => option.value === value)?.label ?? value;
  return (
    <>
      <button
        type="button"
        aria-label={label}
        aria-description={shown}
        data-dropdown-field
        className={
          compact
            ? "grid size-6 flex-none place-items-center rounded-sm transition-colors hover:bg-raised-hover"
            : classNames(FIELD_BOX, "w-full justify-between")
        }
        {...menu.trigger}
      >
        {!compact && <span className="truncate">{shown}</span>}
        <ChevronDown
          className={classNames("size-3 text-ink-tertiary transition-transform", menu.isOpen && "rotate-180")}
        />
      </button>
      <PopoverMenu label={label} width={MENU_WIDTH} align={compact ? "end" : "start"} {...menu.popover}>
        {options.map((option) => (
          <MenuItem
            key={option.value}
            compact
            role="menuitemradio"
            title={option.label}
            detail={option.detail}
            selected={option.value === value}
            onClick={() => {
              menu.close();
              onChange(option.value);
            }}
          />
        ))}
      </PopoverMenu>
    </>
  );
}

export interface SelectFieldProps {
  /** The visible label, which may be empty. */
  readonly label: string;
  readonly value: string;
  readonly options: readonly string[];
  /** The labels of options, by value. Other options are shown as they are. */
  readonly names?: Readonly<Record<string, string>>;
  readonly onCommit: (value: string) => void;
}

/**
 * A menu of CSS keywords. If the current value is not one of them, for example because it was written by hand, it is
 * the first option.
 */
export function SelectField({ label, value, options, names = {}, onCommit }: SelectFieldProps) {
  const offered = (value === MIXED || options.includes(value) ? options : [value, ...options]).map((option) => ({
    value: option,
    label: (Object.hasOwn(names, option) && names[option]) || optionLabel(option),
  }));
  return (
    <div className="flex min-w-0 items-center gap-2 text-sm">
      {label && <FieldLabel>{label}</FieldLabel>}
      <DropdownField label={label || "Value"} value={value} options={offered} onChange={onCommit} />
    </div>
  );
}

export interface SwitchRowProps {
  readonly label: string;
  readonly detail?: string;
  readonly checked: boolean;
  readonly onChange: (checked: boolean) => void;
}

export function SwitchRow({ label, detail, checked, onChange }: SwitchRowProps) {
  const id = useId();
  return (
    <label htmlFor={id} className="flex min-h-control items-center justify-between gap-2 text-sm">
      <span className="min-w-0">
        {label}
        {detail && <span className="block text-ink-secondary text-xs">{detail}</span>}
      </span>
      <Switch
        id={id}
        aria-label={label}
        aria-description={detail}
        checked={checked}
        onClick={() => onChange(!checked)}
      />
    </label>
  );
}
