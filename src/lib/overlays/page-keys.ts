import { belongsToComposition } from "@/lib/keyboard/composition";
import { closeMenus, isPageCovered } from "./layers";

/**
 * Listens for keys that mean something on the whole page. `find` tells what a key press does there, or nothing. While a
 * dialog keeps the page out of reach they rest, and an open menu closes first.
 */
export function onPageKey(find: (event: KeyboardEvent) => (() => void) | undefined): () => void {
  const answer = (event: KeyboardEvent) => {
    if (event.defaultPrevented || belongsToComposition(event)) return;
    const act = find(event);
    if (!act) return;
    event.preventDefault(); // the browser may mean something else by it
    if (isPageCovered()) return;
    closeMenus();
    act();
  };
  window.addEventListener("keydown", answer);
  return () => window.removeEventListener("keydown", answer);
}
