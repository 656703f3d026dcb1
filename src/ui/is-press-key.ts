import type { KeyboardEvent } from "react";

/** Whether the key presses a button: Enter or Space. With Ctrl, Alt or Meta it is a shortcut instead. */
export function isPressKey({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean {
  return (key === "Enter" || key === " ") && !ctrlKey && !altKey && !metaKey;
}
