import { MAX_TEXT } from "@shared/design/limits";
import { spansText } from "@shared/design/spans";
import { isImeComposing } from "@/lib/keyboard/composition";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { pastedText } from "../../model/text/pasted-text";
import { type CharRange, withLineFeeds } from "../../model/text/run-edits";
import { selectionOffsets } from "./editable-dom";
import type { TextBuffer } from "./text-buffer";

/**
 * Handles text input. The browser inserts characters within a line itself. Changes that add or remove a line break go
 * through the buffer, which keeps one element per line. The signal removes the listeners.
 */
export function listenForTextInput(element: HTMLElement, buffer: TextBuffer, signal: AbortSignal): void {
  const removesLineBreak = ({ start, end }: CharRange) => spansText(buffer.runs()).slice(start, end).includes("\n");

  function insertText(event: Event, text: string): void {
    event.preventDefault();
    const range = selectionOffsets(element);
    if (range) buffer.replace(range, text);
  }

  function onBeforeInput(event: InputEvent): void {
    const { inputType } = event;
    const selected = selectionOffsets(element);
    if (event.isComposing || !selected) return;
    if (!/^(?:delete(?!ByDrag)|insert(?:Replacement)?Text)/.test(inputType)) {
      event.preventDefault();
      return;
    }
    const text = event.data ?? "";
    const range = affectedRange(selected, inputType);
    const mayOverflow = spansText(buffer.runs()).length + text.length > MAX_TEXT;
    if (removesLineBreak(range) || text.includes("\n") || mayOverflow) {
      event.preventDefault();
      buffer.replace(range, text);
    } else {
      buffer.recordInput(inputType.startsWith("delete") ? "deleting" : "typing");
    }
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (isImeComposing(event)) return;
    if (event.key === "Enter" && event.shiftKey) insertText(event, "\n");
    // Inside a button layer, the browser would treat Space as a click.
    if (event.key === " " && element.closest("button")) insertText(event, " ");
    const key = (event.ctrlKey || event.metaKey) && !event.altKey && shortcutLetter(event);
    if (key !== "z" && key !== "y") return;
    event.preventDefault();
    if (key === "y" || event.shiftKey) buffer.redo();
    else buffer.undo();
  }

  function onPaste(event: ClipboardEvent): void {
    const text = pastedText(event.clipboardData?.getData("text/plain") ?? "");
    if (text) insertText(event, withLineFeeds(text));
  }

  function onCompositionStart(): void {
    const range = selectionOffsets(element);
    if (range && removesLineBreak(range)) buffer.replace(range, "");
    else buffer.recordInput("typing");
  }

  element.addEventListener("beforeinput", onBeforeInput, { signal });
  element.addEventListener("keydown", onKeyDown, { signal });
  element.addEventListener("paste", onPaste, { signal });
  element.addEventListener("compositionstart", onCompositionStart, { signal });
}

/**
 * Returns the range that an input changes: the selection, or for a deletion without a selection, the character next to
 * the caret.
 */
function affectedRange({ start, end }: CharRange, inputType: string): CharRange {
  if (start < end) return { start, end };
  if (inputType.endsWith("Backward")) return { start: Math.max(0, start - 1), end };
  return { start, end: inputType.endsWith("Forward") ? end + 1 : end };
}
