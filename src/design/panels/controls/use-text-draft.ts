import { type ChangeEvent, type KeyboardEvent, useEffect, useRef, useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { markUndoStep, takeUndoStepMark } from "../../model/document/commit-keys";

/** Local state that returns to `value` whenever that changes. */
function useResettableState<Value>(value: Value): [Value, (next: Value) => void] {
  const [state, setState] = useState({ source: value, current: value });
  if (state.source !== value) setState({ source: value, current: value });
  return [state.current, (current) => setState({ source: value, current })];
}

/**
 * The props of an input whose text is committed, as an undo step of its own, when the user leaves it. Enter leaves and
 * Escape discards. Afterwards the input shows `value` again, so a text that the owner rejects disappears.
 */
export function useTextDraft(value: string, onCommit: (text: string) => void) {
  const [text, setText] = useResettableState(value);
  const input = useRef<HTMLInputElement>(null);
  const isDiscarding = useRef(false);
  const isEdited = text !== value;

  // A press on the canvas changes the selection before it moves focus. Leave first, so the edit goes to its own layer.
  useEffect(() => {
    if (!isEdited) return undefined;
    const leave = ({ target }: Event) => {
      const suggestions = document.getElementById(input.current?.getAttribute("aria-controls") ?? "");
      const isInSuggestions = target instanceof Node && suggestions?.contains(target);
      if (target !== input.current && !isInSuggestions) input.current?.blur();
    };
    const listening = new AbortController();
    for (const type of ["pointerdown", "beforeunload"]) {
      window.addEventListener(type, leave, { capture: true, signal: listening.signal });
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
