import type { KeyboardEvent } from "react";
import { isImeComposing } from "./composition";

/** Makes Enter in a text area submit its form, as in a one-line field. Shift+Enter adds a line. */
export function submitOnEnter(event: KeyboardEvent<HTMLTextAreaElement>): void {
  if (event.key !== "Enter" || event.shiftKey || isImeComposing(event.nativeEvent)) return;
  event.preventDefault();
  event.currentTarget.form?.requestSubmit();
}
