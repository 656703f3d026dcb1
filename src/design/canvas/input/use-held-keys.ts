import { type RefObject, useEffect } from "react";
import { hasOpenLayer } from "@/lib/overlays/layers";
import { isTypingInField } from "../../chrome/keyboard";
import type { Canvas } from "../canvas-state";

/** Tracks Space, which pans, and Alt, which shows distances. */
export function useHeldKeys({ state }: Canvas, ref: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const listeners = new AbortController();
    const options = { signal: listeners.signal };

    function onKeyDown(event: KeyboardEvent): void {
      state.set({ isAltHeld: event.altKey });
      if (event.key !== " " || isTypingInField() || hasOpenLayer()) return;
      // A focused control keeps Space for keyboard users, unless the pointer is on the canvas.
      const isControlFocused = document.activeElement !== document.body && document.activeElement !== ref.current;
      if (isControlFocused && !ref.current?.matches(":hover")) return;
      event.preventDefault();
      state.set({ isSpaceHeld: true });
    }

    function onKeyUp(event: KeyboardEvent): void {
      // Released alone, Alt would move the focus to the browser's menu.
      if (event.key === "Alt" && ref.current?.matches(":hover")) event.preventDefault();
      state.set({ isAltHeld: event.altKey, ...(event.key === " " && { isSpaceHeld: false }) });
    }

    window.addEventListener("keydown", onKeyDown, options);
    window.addEventListener("keyup", onKeyUp, { ...options, capture: true });
    window.addEventListener("blur", () => state.set({ isSpaceHeld: false, isAltHeld: false }), options);
    return () => listeners.abort();
  }, [state, ref]);
}
