import { type KeyboardEvent, type MouseEvent, type RefObject, useRef } from "react";

/** Where a menu opens, and the button that closes it again. */
export interface MenuPlace {
  readonly at: { readonly x: number; readonly y: number };
  readonly opener: RefObject<HTMLButtonElement | null>;
}

/** How a row opens its menu: by its button, by a right click, or by the keys for it. */
export function useRowMenu(open: (place: MenuPlace) => void) {
  const opener = useRef<HTMLButtonElement>(null);

  function openBelow(element: Element) {
    const { left, bottom } = element.getBoundingClientRect();
    open({ at: { x: left, y: bottom + 4 }, opener });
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
        openBelow(event.currentTarget);
      },
    },
    button: {
      ref: opener,
      "aria-haspopup": "menu",
      onClick(event: MouseEvent) {
        event.stopPropagation();
        openBelow(event.currentTarget);
      },
    },
  } as const;
}
