import type { KeyboardEvent } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";

/** A key handler for a field whose Enter key runs an action. */
export function onEnter(action: () => void): (event: KeyboardEvent) => void {
  return (event) => {
    if (event.key !== "Enter" || isImeComposing(event.nativeEvent)) return;
    event.preventDefault();
    action();
  };
}
