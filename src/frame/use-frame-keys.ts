import { useEffect, useEffectEvent } from "react";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { isShortcutsKey } from "@/lib/keyboard/shortcuts";
import { onPageKey } from "@/lib/overlays/page-keys";
import { phoneNav } from "@/lib/phone/phone-nav";
import { listedBotIds } from "@/sidebar";
import { type AppAction, type AppState, useStore } from "@/store";

/** Global shortcuts: open the shortcut list or the new-bot dialog, and switch between bots. */
export function useFrameKeys(): void {
  const { state, dispatch } = useStore();
  const runAction = useEffectEvent((action: AppAction) => {
    dispatch(action);
    if (action.type === "select") phoneNav.openChat();
  });
  useEffect(
    () =>
      onPageKey((event) => {
        const action = actionForKey(event, state());
        return action && (() => runAction(action));
      }),
    [state],
  );
}

export function actionForKey(event: KeyboardEvent, state: AppState): AppAction | undefined {
  if (isShortcutsKey(event)) return { type: "toggleShortcuts", open: true };
  if (!(event.ctrlKey || event.metaKey) || event.altKey) return undefined;
  const ids = listedBotIds(state);
  const id = event.shiftKey ? neighbourForKey(event, ids, state.selectedId) : ids[indexForKey(event)];
  if (id) return { type: "select", id };
  return shortcutLetter(event) === "n" && !event.shiftKey ? { type: "toggleNewBot", open: true } : undefined;
}

/**
 * The list index for a digit key. Digits and brackets match by physical key, because some layouts need Shift for them
 * or put other characters there.
 */
function indexForKey({ code }: KeyboardEvent): number {
  return Number(/^(?:Digit|Numpad)([1-9])$/.exec(code)?.[1]) - 1;
}

function neighbourForKey({ code }: KeyboardEvent, ids: readonly string[], selectedId: string): string | undefined {
  const index = ids.indexOf(selectedId);
  if (code === "BracketLeft") return ids.at(Math.max(index, 0) - 1);
  return code === "BracketRight" ? ids[(index + 1) % ids.length] : undefined;
}
