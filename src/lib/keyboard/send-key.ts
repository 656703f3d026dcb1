import { currentLayoutClass } from "@/lib/layout/layout-class";
import { mediaQuery } from "@/lib/layout/media-query";
import { createStoredChoice, useStoredChoice } from "@/lib/storage/stored-choice";
import { isImeComposing } from "./composition";
import { isMacPlatform } from "./mac-platform";

/** The key that sends a message. Ctrl+Enter and Cmd+Enter always send; other Enter combinations insert a line break. */
export type SendKey = "enter" | "shift-enter" | "mod-enter";

export const SEND_KEYS: readonly [SendKey, ...SendKey[]] = ["enter", "shift-enter", "mod-enter"];

const storedSendKey = createStoredChoice("vym-send-key", SEND_KEYS);

/** The user's send-key setting, synchronised across windows. */
export function useSendKey(): SendKey {
  return useStoredChoice(storedSendKey);
}

export function setSendKey(key: SendKey): void {
  storedSendKey.set(key);
}

/**
 * Whether the device uses an on-screen keyboard. Such a keyboard has no modifier keys, so Enter inserts a line break
 * and messages are sent with the button.
 */
export function hasTouchKeyboard(): boolean {
  return mediaQuery("(hover: none) and (pointer: coarse)")?.matches ?? false;
}

/**
 * Whether focusing a text field would cover a phone's small screen with a keyboard. A narrow window of a computer has
 * the phone's layout too, but its user may work with the keyboard alone.
 */
export function hasPhoneKeyboard(): boolean {
  return currentLayoutClass() === "phone" && hasTouchKeyboard();
}

/** Whether a key press in a message box sends the message, by default according to the user's setting. */
export function isSendKey(event: KeyboardEvent, sendKey: SendKey = storedSendKey.read()): boolean {
  if (event.key !== "Enter" || isImeComposing(event)) return false;
  if (event.ctrlKey || event.metaKey) return true;
  if (event.shiftKey) return sendKey === "shift-enter";
  return sendKey === "enter" && !hasTouchKeyboard();
}

export function sendKeyLabel(key: SendKey): string {
  if (key === "enter") return "Enter";
  if (key === "shift-enter") return "Shift+Enter";
  return isMacPlatform() ? "⌘+Enter" : "Ctrl+Enter";
}
