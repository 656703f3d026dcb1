import { type RefObject, useEffect, useRef } from "react";
import { isFocusLost } from "@/lib/overlays/focus";
import { hasOpenLayer } from "@/lib/overlays/layers";
import { isTypingInField } from "../chrome/keyboard";
import { useAgentState } from "./chat/agent-chat";

/** Keys that type or delete text. An input method reports "Process", and an accent key "Dead". */
const TYPING_KEY = /^(.|Backspace|Delete|Process|Dead)$/u;

/**
 * After a click in the panel, the words that the user types go to the prompt. Otherwise a space would press the clicked
 * button again. If it has disappeared, as Stop and "Allow once" do, letters would be shortcuts of the canvas, and
 * Backspace would delete the selected layers.
 *
 * The canvas gets its shortcuts back once the user moves the mouse onto it, presses Escape or collapses the
 * conversation, and immediately after Keep and "Undo all". A button that was focused by keyboard keeps its keys.
 */
export function useTypingAfterClick(panel: RefObject<HTMLElement | null>, prompt: RefObject<HTMLElement | null>): void {
  const isPromptNext = useRef(false);
  const isExpanded = useAgentState((state) => state.isExpanded);
  useEffect(() => {
    if (!isExpanded) isPromptNext.current = false;
  }, [isExpanded]);

  useEffect(() => {
    let isFocusedByKeyboard = false;
    const isInPanel = (target: EventTarget | null): target is Element =>
      target instanceof Element && panel.current?.contains(target) === true;
    const recordUse = ({ type, target }: Event) => {
      isPromptNext.current = isInPanel(target) && !target.closest("[data-canvas-next]");
      isFocusedByKeyboard = type === "focusin" && isInPanel(target) && target.matches(":focus-visible");
    };
    const handleMove = ({ target, movementX, movementY }: PointerEvent) => {
      const hasMoved = movementX !== 0 || movementY !== 0; // Not if the panel has shrunk below the mouse.
      if (isPromptNext.current && hasMoved && !isInPanel(target) && isFocusLost()) isPromptNext.current = false;
    };
    const handleKeyDown = ({ key, ctrlKey, metaKey }: KeyboardEvent) => {
      if (key === "Escape") isPromptNext.current = false;
      if (!isPromptNext.current || !TYPING_KEY.test(key) || ctrlKey || metaKey) return;
      if (isTypingInField() || hasOpenLayer()) return;
      // No words begin with a space: it is held to pan the canvas.
      if (isFocusLost() ? key === " " : isFocusedByKeyboard) return;
      prompt.current?.focus();
    };
    const listeners = new AbortController();
    const options = { capture: true, signal: listeners.signal };
    document.addEventListener("pointerdown", recordUse, options);
    document.addEventListener("focusin", recordUse, options);
    document.addEventListener("pointermove", handleMove, options);
    document.addEventListener("keydown", handleKeyDown, options);
    return () => listeners.abort();
  }, [panel, prompt]);
}
