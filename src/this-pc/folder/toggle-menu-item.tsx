import type { ReactNode } from "react";
import { MenuItem } from "@/ui";
import { BUSY_PROPS } from "@/ui/button";
import { classNames } from "@/ui/class-names";

export interface ToggleMenuItemProps {
  readonly icon: ReactNode;
  readonly title: string;
  readonly detail: string;
  readonly on: boolean;
  readonly disabled?: boolean;
  /** Ignores clicks while a change is being saved. */
  readonly busy?: boolean;
  readonly onPress: () => void;
  readonly testId?: string;
}

/** A menu item that turns something on or off and leaves the menu open. */
export function ToggleMenuItem({ icon, title, detail, on, disabled, busy, onPress, testId }: ToggleMenuItemProps) {
  return (
    <MenuItem
      role="menuitemcheckbox"
      aria-checked={on}
      icon={icon}
      title={title}
      detail={detail}
      wrap
      disabled={disabled}
      data-testid={testId}
      trailing={<ToggleSwitch on={on} />}
      onClick={onPress}
      {...(busy && BUSY_PROPS)}
    />
  );
}

/**
 * Groups toggles in a panel that also holds other controls. The toggles have the role of menu items, which requires a
 * menu around them.
 */
export function ToggleMenu({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    <div role="menu" aria-label={label}>
      {children}
    </div>
  );
}

/** A decorative switch: the menu item around it is the control. */
function ToggleSwitch({ on }: { readonly on: boolean }) {
  return (
    <span className={classNames("h-4.5 w-8 rounded-full p-0.5 transition-colors", on ? "bg-accent" : "bg-control")}>
      <span
        className={classNames(
          "block size-3.5 rounded-full transition-[translate,background-color] duration-fold",
          on ? "translate-x-3.5 bg-accent-ink" : "bg-card",
        )}
      />
    </span>
  );
}
