import { currentAppMode } from "@/lib/app-mode/app-mode";
import { type AppState, openThreadId } from "./app-state";

/**
 * Remembers which view and conversation are open. The returned function checks whether they still are: call it after an
 * `await`, before opening, selecting or closing something.
 */
export function rememberOpenView({ state }: { state(): AppState }): () => boolean {
  const currentPlace = () => {
    const { activeView, selectedId } = state();
    return [currentAppMode(), activeView, selectedId, openThreadId(state())].join(" ");
  };
  const before = currentPlace();
  return () => currentPlace() === before;
}
