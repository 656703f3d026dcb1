import { type RefObject, useEffect } from "react";
import { hasOpenLayer } from "@/lib/overlays/layers";
import { isTypingInField } from "../../chrome/keyboard";
import type { Canvas } from "../canvas-state";

/** Tracks whether Space and Alt are held. Space pans the canvas, and Alt shows distances. */
export function useHeldKeys({ state }: Canvas, ref: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const listeners = new AbortController();
    const options = { signal: listeners.signal };

    function onKeyDown(event: KeyboardEvent): void {
      state.set({ isAltHeld: event.altKey });
      if (event.key !== " " || isTypingInField() || hasOpenLayer()) return;
      // Keep the default action of Space for keyboard users who have focused a control, unless the pointer is on the
      // canvas.
      const isControlFocused = document.activeElement !== document.body && document.activeElement !== ref.current;
      if (isControlFocused && !ref.current?.matches(":hover")) return;
      event.preventDefault();
      state.set({ isSpaceHeld: true });
    }

    function onKeyUp(event: KeyboardEvent): void {
      // Releasing Alt alone would otherwise move the focus to the browser's menu.
      if (event.key === "Alt" && ref.current?.matches(":hover")) event.preventDefault();
      state.set({ isAltHeld: event.altKey, ...(event.key === " " && { isSpaceHeld: false }) });
    }

    window.addEventListener("keydown", onKeyDown, options);
    window.addEventListener("keyup", onKeyUp, { ...options, capture: true });
    window.addEventListener("blur", () => state.set({ isSpaceHeld: false, isAltHeld: false }), options);
    return () => listeners.abort();
  }, [state, ref]);
}
