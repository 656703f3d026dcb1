import { isFrameCoveredByMode } from "@/lib/app-mode/mode-marker";
import { isImeComposing } from "@/lib/keyboard/composition";
import { closeMenus, isPageCovered } from "./layers";

type FindAction = (event: KeyboardEvent) => (() => void) | undefined;

/** The registered handlers in order. The latest gets a key first, so Escape closes the panel that was opened last. */
const finders: FindAction[] = [];

/**
 * Registers page-wide shortcuts. `find` returns the action for a key press, if any. Actions do not run while a modal
 * layer is open or another mode covers the frame, and open menus close first. Returns the unsubscribe function.
 */
export function onPageKey(find: FindAction): () => void {
  if (finders.length === 0) window.addEventListener("keydown", handleKeyDown);
  finders.push(find);
  return () => {
    finders.splice(finders.indexOf(find), 1);
    if (finders.length === 0) window.removeEventListener("keydown", handleKeyDown);
  };
}

function handleKeyDown(event: KeyboardEvent): void {
  if (event.defaultPrevented || isImeComposing(event)) return;
  for (const find of finders.toReversed()) {
    const act = find(event);
    if (!act) continue;
    event.preventDefault(); // the browser may have its own shortcut for this key
    if (isPageCovered() || isFrameCoveredByMode()) return;
    closeMenus();
    act();
    return;
  }
}
