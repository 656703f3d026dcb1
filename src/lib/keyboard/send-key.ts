import { useSyncExternalStore } from "react";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";
import { isImeComposing } from "./composition";
import { isMacPlatform } from "./mac-platform";

/** The key that sends a message. Ctrl+Enter and Cmd+Enter always send; other Enter combinations insert a line break. */
export type SendKey = "enter" | "shift-enter" | "mod-enter";

export const SEND_KEYS: readonly SendKey[] = ["enter", "shift-enter", "mod-enter"];

const STORAGE_KEY = "vym-send-key";
const listeners = new Set<() => void>();
/** Cached in memory, so that the setting also works without localStorage. */
let chosen: SendKey | undefined;

/** The user's setting, synchronised across windows. */
export function useSendKey(): SendKey {
  return useSyncExternalStore(subscribe, readSendKey);
}

export function setSendKey(key: SendKey): void {
  chosen = key;
  writeStoredText(STORAGE_KEY, key);
  for (const changed of listeners) changed();
}

export function isSendKey(event: KeyboardEvent, sendKey: SendKey): boolean {
  if (event.key !== "Enter" || isImeComposing(event)) return false;
  if (event.ctrlKey || event.metaKey) return true;
  return sendKey === (event.shiftKey ? "shift-enter" : "enter");
}

export function sendKeyLabel(key: SendKey): string {
  if (key === "enter") return "Enter";
  if (key === "shift-enter") return "Shift+Enter";
  return isMacPlatform() ? "⌘+Enter" : "Ctrl+Enter";
}

function readSendKey(): SendKey {
  const stored = readStoredText(STORAGE_KEY);
  chosen ??= SEND_KEYS.find((key) => key === stored) ?? "enter";
  return chosen;
}

function subscribe(changed: () => void): () => void {
  const follow = ({ key, storageArea }: StorageEvent) => {
    if (storageArea !== localStorage || (key !== STORAGE_KEY && key !== null)) return;
    chosen = undefined;
    changed();
  };
  listeners.add(changed);
  window.addEventListener("storage", follow);
  return () => {
    listeners.delete(changed);
    window.removeEventListener("storage", follow);
  };
}
