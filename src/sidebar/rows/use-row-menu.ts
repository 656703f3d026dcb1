import { type KeyboardEvent, type MouseEvent, type RefObject, useRef, useState } from "react";
import type { MenuPoint } from "@/ui";

const GAP = 4;

/** A row's menu while it is open: where it stands, and the button that closes it again. */
export interface OpenMenu {
  readonly at: MenuPoint;
  readonly opener: RefObject<HTMLButtonElement | null>;
  readonly onClose: () => void;
}

/** How a row opens its menu: by its button, by a right click, or by the keys for it. The row draws it while `open`. */
export function useRowMenu() {
  const [at, setAt] = useState<MenuPoint>();
  const opener = useRef<HTMLButtonElement>(null);
  const open: OpenMenu | undefined = at && { at, opener, onClose: () => setAt(undefined) };
  return {
    open,
    row: {
      onContextMenu(event: MouseEvent) {
        if (event.target instanceof HTMLInputElement) return; // a name that is being typed has the browser's menu
        event.preventDefault();
        event.stopPropagation();
        setAt({ x: event.clientX, y: event.clientY });
      },
      onKeyDown(event: KeyboardEvent) {
        if (event.key !== "ContextMenu" && !(event.key === "F10" && event.shiftKey)) return;
        event.preventDefault();
        event.stopPropagation();
        setAt(pointBeside(event.currentTarget));
      },
    },
    button: {
      ref: opener,
      "aria-haspopup": "menu",
      "aria-expanded": open !== undefined,
      onClick(event: MouseEvent) {
        event.stopPropagation();
        setAt(open ? undefined : pointBeside(event.currentTarget));
      },
    },
  } as const;
}

/** Makes choices that close their menu before they act, so that what they open gives the focus back to the row. */
export function closingFirst(close: () => void) {
  return (act: () => void) => () => {
    close();
    act();
  };
}

function pointBeside(element: Element): MenuPoint {
  const { left, top, height } = element.getBoundingClientRect();
  return { x: left, y: top - GAP, height: height + 2 * GAP };
}
