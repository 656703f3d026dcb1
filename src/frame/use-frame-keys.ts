import { useEffect, useEffectEvent } from "react";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { isShortcutsKey } from "@/lib/keyboard/shortcuts";
import { onPageKey } from "@/lib/overlays/page-keys";
import type { Bot } from "@/lib/records/bot";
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

export function actionForKey(event: KeyboardEvent, { bots, selectedId }: AppState): AppAction | undefined {
  if (isShortcutsKey(event)) return { type: "toggleShortcuts", open: true };
  if (!(event.ctrlKey || event.metaKey) || event.altKey) return undefined;
  const visible = bots.filter(({ hidden }) => !hidden);
  const next = event.shiftKey ? neighbourForKey(event, visible, selectedId) : visible[placeForKey(event)];
  if (next) return { type: "select", id: next.id };
  return shortcutLetter(event) === "n" && !event.shiftKey ? NEW_BOT : undefined;
}

/** Digits and brackets go by their place on the keyboard: some need Shift for them, or have other signs there. */
function placeForKey({ code }: KeyboardEvent): number {
  return Number(/^(?:Digit|Numpad)([1-9])$/.exec(code)?.[1]) - 1;
}

function neighbourForKey({ code }: KeyboardEvent, bots: readonly Bot[], selectedId: string): Bot | undefined {
  const place = bots.findIndex(({ id }) => id === selectedId);
  if (code === "BracketLeft") return bots.at(Math.max(place, 0) - 1);
  return code === "BracketRight" ? bots[(place + 1) % bots.length] : undefined;
}
