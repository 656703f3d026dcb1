import { type RefObject, useEffect } from "react";
import { focusFirstOf, isFocusLost, tabbableElements } from "@/lib/overlays/focus";

/** The attributes that identify a row across remounts, from the innermost to the outermost. */
const ROW_ATTRIBUTES = ["data-sidebar-thread-row", "data-sidebar-project", "data-bot-row", "data-sidebar-section-id"];

const LAYER = '[role="menu"], [role="dialog"], [role="alertdialog"]';

/**
 * Restores focus when the focused row unmounts because it was moved or deleted. Focus goes to the row in its new place,
 * else to the nearest enclosing row, else to the list.
 */
export function useListFocusRecovery(listRef: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const list = listRef.current;
    if (!list) return undefined;
    let last: { readonly element: Element; readonly rows: readonly string[] } | undefined;
    let frame = 0;

    const trackFocus = ({ target }: Event) => {
      if (!(target instanceof Element)) return;
      if (list.contains(target)) last = { element: target, rows: enclosingRows(target) };
      else if (!target.closest(LAYER)) last = undefined;
    };
    const recoverFocus = () => {
      if (!last || last.element.isConnected || !isFocusLost()) return;
      const rows = last.rows.flatMap((selector) => list.querySelector<HTMLElement>(selector) ?? []);
      focusFirstOf([...rows.map((row) => tabbableElements(row)[0]), list]);
    };
    const changes = new MutationObserver(() => {
      if (!last || last.element.isConnected) return;
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(recoverFocus); // wait a frame: focus may be moving elsewhere
    });
    changes.observe(list, { childList: true, subtree: true });
    changes.observe(document.body, { childList: true }); // a dialog may close after its row has unmounted
    document.addEventListener("focusin", trackFocus);
    document.addEventListener("pointerdown", trackFocus);
    return () => {
      changes.disconnect();
      cancelAnimationFrame(frame);
      document.removeEventListener("focusin", trackFocus);
      document.removeEventListener("pointerdown", trackFocus);
    };
  }, [listRef]);
}

function enclosingRows(element: Element): readonly string[] {
  return ROW_ATTRIBUTES.flatMap((mark) => {
    const id = element.closest(`[${mark}]`)?.getAttribute(mark);
    return id ? `[${mark}="${CSS.escape(id)}"]` : [];
  });
}
