import { Fragment } from "react";
import { focusItemForArrowKey } from "@/lib/overlays/menu-keys";
import type { PortalMenuItem } from "./menus";

const ENABLED_ITEM = "[role=menuitem]:enabled";

interface MenuDropdownProps {
  readonly label: string;
  readonly items: readonly PortalMenuItem[];
  readonly onClose: () => void;
}

/** Takes focus when it opens. It is part of the scaled screen, so it cannot use the app's overlay components. */
export function MenuDropdown({ label, items, onClose }: MenuDropdownProps) {
  return (
    <div
      ref={focusMenu}
      role="menu"
      aria-label={label}
      tabIndex={-1}
      className="absolute top-full left-0 mt-0.75 min-w-55 rounded-md bg-(--portal-menu) p-1 shadow-(--portal-shadow) outline-none"
      onKeyDown={(event) => focusItemForArrowKey(event, ENABLED_ITEM)}
    >
      {items.map(({ label, hint, act, separatorAfter }) => (
        <Fragment key={label}>
          <button
            type="button"
            role="menuitem"
            tabIndex={-1}
            disabled={!act}
            className="group flex h-6 w-full items-center justify-between gap-8 whitespace-nowrap rounded-xs px-2.5 outline-none focus:bg-(--portal-selection) disabled:opacity-40"
            onPointerMove={({ currentTarget }) => currentTarget.focus()}
            onClick={() => {
              act?.();
              onClose();
            }}
          >
            {label}
            {hint && (
              <span aria-hidden="true" className="text-ink-secondary group-focus:text-white">
                {hint}
              </span>
            )}
          </button>
          {separatorAfter && <hr className="mx-2.5 my-1 border-white/15" />}
        </Fragment>
      ))}
    </div>
  );
}

function focusMenu(menu: HTMLElement | null): void {
  menu?.focus();
}
