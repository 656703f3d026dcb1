import { type MouseEvent, type RefObject, useEffect, useRef } from "react";
import { isFocusLost } from "@/lib/overlays/focus";
import { hasOpenLayer } from "@/lib/overlays/layers";
import { isTypingInField } from "../chrome/keyboard";
import { useAgentState } from "./chat/agent-chat";

/** Matches the `key` of key presses that type or delete text. Input methods report "Process", accent keys "Dead". */
const TYPING_KEY = /^(.|Backspace|Delete|Process|Dead)$/u;

/** Matches parts of the panel. After a click on a button there, such as "Keep", key presses go to the canvas. */
const KEYS_TO_CANVAS = "[data-keys-to-canvas]";

/**
 * Moves the focus to the prompt when the user types after a click in the panel. Otherwise, a space would press the
 * clicked button again. If the button has disappeared, as Stop and "Allow once" do, letters would be shortcuts of the
 * canvas, and Backspace would delete the selected layers.
 *
 * This ends when the user clicks elsewhere, presses Escape or collapses the conversation. If the clicked button has
 * disappeared, it also ends when the mouse leaves the panel, because the user then goes on with the canvas. A button
 * that was focused by keyboard keeps its keys.
 */
export function useTypingAfterClick(panel: RefObject<HTMLElement | null>, prompt: RefObject<HTMLElement | null>): void {
  /** Whether the last click or focus change was in the panel, so that typed text belongs in the prompt. */
  const isTypingForPrompt = useRef(false);
  const isExpanded = useAgentState((state) => state.isExpanded);
  useEffect(() => {
    if (!isExpanded) isTypingForPrompt.current = false;
  }, [isExpanded]);

  useEffect(() => {
    let isFocusedByKeyboard = false;
    const isInPanel = (target: EventTarget | null): target is Element =>
      target instanceof Element && panel.current?.contains(target) === true;
    const recordUse = ({ type, target }: Event) => {
      isTypingForPrompt.current = isInPanel(target) && !target.closest(KEYS_TO_CANVAS);
      isFocusedByKeyboard = type === "focusin" && isInPanel(target) && target.matches(":focus-visible");
    };
    const handleMove = ({ target, movementX, movementY }: PointerEvent) => {
      // When the panel shrinks and uncovers the canvas below the mouse, `pointermove` can fire without any movement.
      const hasMoved = movementX !== 0 || movementY !== 0;
      if (hasMoved && !isInPanel(target) && isFocusLost()) isTypingForPrompt.current = false;
    };
    const handleKeyDown = ({ key, ctrlKey, metaKey }: KeyboardEvent) => {
      if (key === "Escape") isTypingForPrompt.current = false;
      if (!isTypingForPrompt.current || !TYPING_KEY.test(key) || ctrlKey || metaKey) return;
      if (isTypingInField() || hasOpenLayer()) return;
      if (isFocusedByKeyboard && !isFocusLost()) return;
      // Redirect a space only from a button, which it would press. Elsewhere, it pans the canvas or scrolls the chat.
      if (key === " " && !document.activeElement?.matches("button:enabled")) return;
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

/**
 * Handles a press on a button for the agent's changes. If the user has begun a prompt and was last in the panel, this
 * focuses the prompt and returns true. Otherwise, the rest of the sentence would be shortcuts of the canvas.
 */
export function continuePrompt(event: MouseEvent): boolean {
  const panel = document.activeElement?.closest("[data-covers-canvas]");
  const prompt = panel?.querySelector<HTMLTextAreaElement>('textarea[aria-label="Prompt"]');
  if (!prompt?.value) return false;
  event.preventDefault(); // The button would take the focus.
  prompt.focus();
  return true;
}
