import { type ChangeEvent, type KeyboardEvent, useEffect, useRef, useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { markUndoStep, takeUndoStepMark } from "../../model/document/commit-keys";

/** Returns local state that is reset to `value` whenever `value` changes. */
function useResettableState<Value>(value: Value): [Value, (next: Value) => void] {
  const [state, setState] = useState({ source: value, current: value });
  if (state.source !== value) setState({ source: value, current: value });
  return [state.current, (current) => setState({ source: value, current })];
}

/**
 * Returns the props of an input whose text is committed, as an undo step of its own, when the input loses the focus.
 * Enter removes the focus, and Escape discards the text. The input then shows `value` again, so a text that the owner
 * rejects disappears.
 */
export function useTextDraft(value: string, onCommit: (text: string) => void) {
  const [text, setText] = useResettableState(value);
  const input = useRef<HTMLInputElement>(null);
  const isDiscarding = useRef(false);
  const isEdited = text !== value;

  // A press on the canvas changes the selection before it moves the focus. Remove the focus first, so that the text is
  // committed to the right layer.
  useEffect(() => {
    if (!isEdited) return undefined;
    const blurIfOutside = ({ target }: Event) => {
      const suggestions = document.getElementById(input.current?.getAttribute("aria-controls") ?? "");
      const isInSuggestions = target instanceof Node && suggestions?.contains(target);
      if (target !== input.current && !isInSuggestions) input.current?.blur();
    };
    const listening = new AbortController();
    for (const type of ["pointerdown", "beforeunload"]) {
      window.addEventListener(type, blurIfOutside, { capture: true, signal: listening.signal });
    }
    return () => listening.abort();
  }, [isEdited]);

  return {
    ref: input,
    value: text,
    onChange: (event: ChangeEvent<HTMLInputElement>) => setText(event.target.value),
    onBlur() {
      setText(value);
      if (!isEdited || isDiscarding.current) return;
      markUndoStep();
      onCommit(text.trim());
      takeUndoStepMark(); // If the owner rejected the text, the mark must not apply to a later commit.
    },
    onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
      event.stopPropagation();
      if (isImeComposing(event.nativeEvent) || (event.key !== "Enter" && event.key !== "Escape")) return;
      isDiscarding.current = event.key === "Escape";
      event.currentTarget.blur();
      isDiscarding.current = false;
    },
  };
}
