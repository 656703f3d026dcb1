import { useEffect, useEffectEvent } from "react";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { isShortcutsKey } from "@/lib/keyboard/shortcuts";
import { onPageKey } from "@/lib/overlays/page-keys";
import { listedBotIds } from "@/sidebar";
import { type AppAction, type AppState, useStore } from "@/store";
import { NEW_BOT } from "./new-bot-action";

/** The keys that work wherever the person is: the sheet of shortcuts, a new bot, and the way from bot to bot. */
export function useFrameKeys(onChosen: () => void): void {
  const { state, dispatch } = useStore();
  const act = useEffectEvent((action: AppAction) => {
    dispatch(action);
    if (action.type !== "toggleShortcuts") onChosen();
  });
  useEffect(
    () =>
      onPageKey((event) => {
        const action = actionForKey(event, state());
        return action && (() => act(action));
      }),
    [state],
  );
}

export function actionForKey(event: KeyboardEvent, state: AppState): AppAction | undefined {
  if (isShortcutsKey(event)) return { type: "toggleShortcuts", open: true };
  if (!(event.ctrlKey || event.metaKey) || event.altKey) return undefined;
  const ids = listedBotIds(state);
  const id = event.shiftKey ? neighbourForKey(event, ids, state.selectedId) : ids[placeForKey(event)];
  if (id) return { type: "select", id };
  return shortcutLetter(event) === "n" && !event.shiftKey ? NEW_BOT : undefined;
}

/** Digits and brackets go by their place on the keyboard: some need Shift for them, or have other signs there. */
function placeForKey({ code }: KeyboardEvent): number {
  return Number(/^(?:Digit|Numpad)([1-9])$/.exec(code)?.[1]) - 1;
}

function neighbourForKey({ code }: KeyboardEvent, ids: readonly string[], selectedId: string): string | undefined {
  const place = ids.indexOf(selectedId);
  if (code === "BracketLeft") return ids.at(Math.max(place, 0) - 1);
  return code === "BracketRight" ? ids[(place + 1) % ids.length] : undefined;
}
