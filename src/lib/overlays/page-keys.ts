import { isFrameCoveredByMode } from "@/lib/app-mode/mode-marker";
import { isImeComposing } from "@/lib/keyboard/composition";
import { closeMenus, isPageCovered } from "./layers";

/**
 * Registers page-wide shortcuts. `find` returns the action for a key press, if any. Actions do not run while a modal
 * layer is open or another mode covers the frame, and open menus close first. Returns the unsubscribe function.
 */
export function onPageKey(find: (event: KeyboardEvent) => (() => void) | undefined): () => void {
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.defaultPrevented || isImeComposing(event)) return;
    const act = find(event);
    if (!act) return;
    event.preventDefault(); // the browser may have its own shortcut for this key
    if (isPageCovered() || isFrameCoveredByMode()) return;
    closeMenus();
    act();
  };
  window.addEventListener("keydown", handleKeyDown);
  return () => window.removeEventListener("keydown", handleKeyDown);
}
