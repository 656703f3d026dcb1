import { type KeyboardEvent, type MouseEvent, type RefObject, useRef } from "react";
import type { MenuPoint } from "@/ui";

const GAP = 4;

/** Where a menu opens, and the button that closes it again. */
export interface MenuPlace {
  readonly at: MenuPoint;
  readonly opener: RefObject<HTMLButtonElement | null>;
}

/** How a row opens its menu: by its button, by a right click, or by the keys for it. */
export function useRowMenu(open: (place: MenuPlace) => void) {
  const opener = useRef<HTMLButtonElement>(null);

  function openBeside(element: Element) {
    const { left, top, height } = element.getBoundingClientRect();
    open({ at: { x: left, y: top - GAP, height: height + 2 * GAP }, opener });
  }
  return {
    row: {
      onContextMenu(event: MouseEvent) {
        event.preventDefault();
        event.stopPropagation();
        open({ at: { x: event.clientX, y: event.clientY }, opener });
      },
      onKeyDown(event: KeyboardEvent) {
        if (event.key !== "ContextMenu" && !(event.key === "F10" && event.shiftKey)) return;
        event.preventDefault();
        event.stopPropagation();
        openBeside(event.currentTarget);
      },
    },
    button: {
      ref: opener,
      "aria-haspopup": "menu",
      onClick(event: MouseEvent) {
        event.stopPropagation();
        openBeside(event.currentTarget);
      },
    },
  } as const;
}
