import { ignored } from "@shared/errors/ignored";
import { isRecord } from "@shared/values/is-record";

export interface ScreenHistory {
  /** Call it with the depth of the visible screen or overlay: 0 for the first screen without an overlay. */
  show(depth: number): void;
  stop(): void;
}

/**
 * Keeps one browser history entry for each screen and overlay above the first screen, so that going back in the browser
 * leaves the topmost one. Any other navigation, such as going forward, is undone, so that the history always matches
 * what is visible.
 */
export function followScreenHistory(onBack: (depth: number) => void): ScreenHistory {
  let visible = 0;
  /**
   * The target depth of a step back that this module has started. The browser completes it asynchronously; until then,
   * the value is set.
   */
  let awaited: number | undefined;

  function syncHistory(): void {
    if (awaited !== undefined) return;
    const depth = phoneDepth();
    for (let next = depth + 1; next <= visible; next += 1) history.pushState({ phoneDepth: next }, "");
    if (depth <= visible) return;
    awaited = visible;
    goBack(depth - visible);
  }
  function handlePop(): void {
    const depth = phoneDepth();
    const isBack = depth < (awaited ?? visible);
    awaited = undefined;
    if (isBack) onBack(depth);
    // Wait until React has shown the new screen. If going back has only closed a sheet, the screen stays, and its entry
    // is added again.
    setTimeout(syncHistory);
  }

  // A reload keeps the entry of a deeper screen, but starts on the first one.
  history.replaceState({ ...history.state, phoneDepth: 0 }, "");
  window.addEventListener("popstate", handlePop);
  return {
    show(depth) {
      visible = depth;
      syncHistory();
    },
    stop: () => window.removeEventListener("popstate", handlePop),
  };
}

/**
 * Goes back by this number of the app's own entries. Links in a previewed page add entries between them, which
 * `history.go` would count too.
 */
function goBack(entries: number): void {
  const { navigation }: Partial<Window> = window; // Older browsers do not have it.
  const target = navigation?.entries()[(navigation.currentEntry?.index ?? 0) - entries];
  if (!navigation || !target) history.go(-entries);
  else navigation.traverseTo(target.key).committed?.catch(ignored("another navigation has replaced this one"));
}

/** The depth of the current history entry; 0 for an entry of another part of the app. */
function phoneDepth(): number {
  const state: unknown = history.state;
  return isRecord(state) && typeof state.phoneDepth === "number" ? state.phoneDepth : 0;
}
