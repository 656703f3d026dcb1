import { type RefObject, useLayoutEffect } from "react";

/** The last text field had the focus when it went. */
let isKept = false;

/** Whoever was writing writes on: the field of the next bot takes the focus over from that of the last one. */
export function useKeptFocus(field: RefObject<HTMLTextAreaElement | null>): void {
  useLayoutEffect(() => {
    const element = field.current;
    if (isKept) element?.focus();
    isKept = false;
    return () => {
      isKept = document.activeElement === element;
    };
  }, [field]);
}
