import { currentAppMode } from "@/lib/app-mode/app-mode";
import { openThreadId } from "./app-state";
import type { AppStore } from "./app-store";

/**
 * Remembers what the user is looking at. The returned function tells whether they are still there: ask it after an
 * `await`, before you open, select or close something.
 */
export function rememberPlace({ state }: Pick<AppStore, "state">): () => boolean {
  const place = () => {
    const { activeView, selectedId } = state();
    return [currentAppMode(), activeView, selectedId, openThreadId(state())].join(" ");
  };
  const before = place();
  return () => place() === before;
}
