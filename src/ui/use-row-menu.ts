import { type KeyboardEvent, type MouseEvent, type RefObject, useRef, useState } from "react";
import type { MenuPoint } from "./menu";

const GAP = 4;

/** The props of a row's open menu: its position, and the button that toggles it. */
export interface OpenMenu {
  readonly at: MenuPoint;
  readonly opener: RefObject<HTMLButtonElement | null>;
  readonly onClose: () => void;
}

/**
 * Opens a row's menu from its button, a right click, the context menu key or Shift+F10. Render the menu while `open` is
 * set.
 */
export function useRowMenu() {
  const [at, setAt] = useState<MenuPoint>();
  const opener = useRef<HTMLButtonElement>(null);
  const open: OpenMenu | undefined = at && { at, opener, onClose: () => setAt(undefined) };
  return {
    open,
    row: contextMenuHandlers(setAt),
    button: {
      ref: opener,
      "aria-haspopup": "menu",
      "aria-expanded": open !== undefined,
      onClick(event: MouseEvent) {
        event.stopPropagation();
        setAt(open ? undefined : menuPointAt(event.currentTarget));
      },
    },
  } as const;
}

/** Event handlers for an element whose menu opens on a right click, the context menu key or Shift+F10. */
export function contextMenuHandlers(open: (at: MenuPoint) => void) {
  return {
    onContextMenu(event: MouseEvent) {
      if (event.target instanceof HTMLInputElement) return; // a rename field keeps the browser's context menu
      event.preventDefault();
      event.stopPropagation();
      open({ x: event.clientX, y: event.clientY });
    },
    onKeyDown(event: KeyboardEvent) {
      if (event.key !== "ContextMenu" && !(event.key === "F10" && event.shiftKey)) return;
      event.preventDefault();
      event.stopPropagation();
      open(menuPointAt(event.currentTarget));
    },
  };
}

/** Wraps menu actions to close the menu first, so that a dialog they open returns focus to the row. */
export function closeMenuBefore(close: () => void) {
  return (act: () => void) => () => {
    close();
    act();
  };
}

function menuPointAt(element: Element): MenuPoint {
  const { left, top, height } = element.getBoundingClientRect();
  return { x: left, y: top - GAP, height: height + 2 * GAP };
}
