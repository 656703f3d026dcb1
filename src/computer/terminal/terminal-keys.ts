import { ignored } from "@shared/errors/ignored";
import type { Terminal } from "@xterm/xterm";
import { copyText } from "@/lib/clipboard/copy-text";
import { isMacPlatform } from "@/lib/keyboard/mac-platform";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";

/** "leave" moves focus to the tab strip; the Tab key cannot do that, because the shell needs it. */
export type TerminalShortcut = "new" | "close" | "next" | "previous" | "leave";

export function terminalShortcut(event: KeyboardEvent): TerminalShortcut | undefined {
  const { key, ctrlKey, metaKey, shiftKey, altKey } = event;
  if (key === "Tab" && ctrlKey) return shiftKey ? "previous" : "next";
  if (!(ctrlKey || metaKey) || !shiftKey || altKey) return undefined;
  if (key === "F6") return "leave";
  if (shortcutLetter(event) === "t") return "new";
  return shortcutLetter(event) === "w" ? "close" : undefined;
}

/** Handles copy and paste. Returns whether the key should reach the shell. */
export function handleTerminalKey(terminal: Terminal, event: KeyboardEvent): boolean {
  if (event.type !== "keydown") return true;
  if (terminalShortcut(event)) return false; // The event bubbles up to the tabs, which handle it.
  if (!(event.ctrlKey || event.metaKey) || event.altKey) return true;
  const letter = shortcutLetter(event);
  if (letter === "c" && (event.shiftKey || terminal.hasSelection())) {
    event.preventDefault();
    copySelection(terminal);
    return false;
  }
  if (letter !== "v") return true;
  // The browser's own paste shortcut needs no clipboard permission, and xterm handles its event.
  const isNativePaste = isMacPlatform() ? event.metaKey && !event.shiftKey : event.ctrlKey;
  if (isNativePaste) return false;
  event.preventDefault();
  void pasteClipboard(terminal);
  return false;
}

/** A right click copies the selection, or pastes if there is none. */
export function handleTerminalRightClick(terminal: Terminal, event: MouseEvent): void {
  event.preventDefault();
  if (terminal.hasSelection()) copySelection(terminal);
  else void pasteClipboard(terminal);
}

function copySelection(terminal: Terminal): void {
  if (!terminal.hasSelection()) return;
  // If copying fails, the selection stays, which shows that nothing was copied.
  void copyText(terminal.getSelection()).then((isCopied) => isCopied && terminal.clearSelection());
}

async function pasteClipboard(terminal: Terminal): Promise<void> {
  const text = await navigator.clipboard.readText().catch(ignored("nothing is pasted", ""));
  if (text) terminal.paste(text);
}
