import { isMacPlatform } from "@/lib/keyboard/mac-platform";

/** Returns the labels of keys whose names differ between operating systems. */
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

/** The label of the command key, to be joined with a letter: `${MOD_LABEL}Z`. */
export const MOD_LABEL = KEY_LABELS.command;

/** Matches fields without text, such as sliders. They handle some keys, but have no undo of their own. */
const PICKER_FIELD = "input:is([type=range], [type=color], [type=checkbox])";

export function isPickerFieldFocused(): boolean {
  return Boolean(document.activeElement?.matches(PICKER_FIELD));
}

export function isSliderFocused(): boolean {
  return Boolean(document.activeElement?.matches("input[type=range]"));
}

export function isTypingInField(): boolean {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && (focused.isContentEditable || focused.matches("input, textarea, select"));
}
