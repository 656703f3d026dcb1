import { currentAppMode } from "@/lib/app-mode/app-mode";
import { type AppState, openThreadId } from "./app-state";

/**
 * Remembers what the user is looking at. The returned function tells whether they are still there: ask it after an
 * `await`, before you open, select or close something.
 */
export function rememberPlace({ state }: { state(): AppState }): () => boolean {
  const place = () => {
    const { activeView, selectedId } = state();
    return [currentAppMode(), activeView, selectedId, openThreadId(state())].join(" ");
  };
  const before = place();
  return () => place() === before;
}
