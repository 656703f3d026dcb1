import { isMacPlatform } from "@/lib/keyboard/mac-platform";

/** The labels of the shortcuts that differ between systems. */
function keyLabels(isMac: boolean) {
  return isMac
    ? { command: "⌘", redo: "⇧⌘Z", selectMatching: "⌥⌘A", present: "⌥⌘↵", tidy: "⌥⇧T" }
    : {
        command: "Ctrl+",
        redo: "Ctrl+Y",
        selectMatching: "Ctrl+Alt+A",
        present: "Ctrl+Alt+Enter",
        tidy: "Alt+Shift+T",
      };
}

export const KEY_LABELS = keyLabels(isMacPlatform());

/** The prefix of a shortcut with the command key: `${MOD_LABEL}Z`. */
export const MOD_LABEL = KEY_LABELS.command;

export function isTypingInField(): boolean {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && (focused.isContentEditable || focused.matches("input, textarea, select"));
}
