import type { ComponentProps } from "react";

/**
 * Props for a text field that normalizes its text while the user types. While an input method is composing a word, as
 * phone keyboards do, `onText` gets the text as typed: if it was changed, the input method would insert the word again.
 */
export function normalizingProps(
  normalize: (text: string) => string,
  onText: (text: string) => void,
): Pick<ComponentProps<"input">, "onChange" | "onCompositionEnd"> {
  return {
    onChange({ target, nativeEvent }) {
      const isComposing = nativeEvent instanceof InputEvent && nativeEvent.isComposing;
      onText(isComposing ? target.value : normalizeTyped(target, normalize));
    },
    onCompositionEnd: ({ currentTarget }) => onText(normalizeTyped(currentTarget, normalize)),
  };
}

/** Changes the field itself before React does, because React would move the caret to the end. */
export function normalizeTyped(field: HTMLInputElement, normalize: (text: string) => string): string {
  const { value, selectionStart } = field;
  const text = normalize(value);
  if (text !== value) {
    const caret = normalize(value.slice(0, selectionStart ?? value.length)).length;
    field.value = text;
    field.setSelectionRange(caret, caret);
  }
  return text;
}
