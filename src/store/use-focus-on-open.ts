import { type RefObject, useLayoutEffect } from "react";
import { useAppMode } from "@/lib/app-mode/app-mode";
import { currentLayoutClass } from "@/lib/layout/layout-class";
import { isPageCovered, subscribeToLayers } from "@/lib/overlays/layers";
import { useAppStore } from "./hooks";

/** What keeps the focus: a field that the user may be typing in when a thread has loaded, and the find bar. */
const KEEPS_FOCUS = 'input:not([type="search"]), textarea, [contenteditable="true"], [role="search"] *';

/**
 * Gives a message box the focus whenever its conversation opens, so that the user can type at once: when the box mounts,
 * when the user opens a conversation or comes back from Code or Design. If a dialog is open, it waits until that closes.
 * Not on the phone, where the keyboard would cover the conversation.
 */
export function useFocusOnOpen(field: RefObject<HTMLElement | null>): void {
  const openings = useAppStore((state) => state.conversationOpenings);
  const mode = useAppMode();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening must rerun it
  useLayoutEffect(() => {
    if (mode !== "orvane" || currentLayoutClass() === "phone") return undefined;
    return onceUncovered(() => {
      if (document.activeElement?.matches(KEEPS_FOCUS)) return;
      field.current?.focus({ preventScroll: true });
      if (field.current) ignoreSecondEnter(field.current);
    });
  }, [field, openings, mode]);
}

/** Time after an opening in which Enter still belongs to the dialog or list that opened the conversation. */
const SECOND_ENTER_MS = 300;

/** Whether the user's last press, of a key or a pointer, was Enter. */
let wasEnterLast = false;
for (const type of ["keydown", "pointerdown"]) {
  const notePress = (event: Event) => {
    wasEnterLast = event instanceof KeyboardEvent && event.key === "Enter";
  };
  globalThis.addEventListener?.(type, notePress, { capture: true });
}

/** A double Enter that opened the conversation must not send the draft that waits there. Any other input ends the wait. */
function ignoreSecondEnter(field: HTMLElement): void {
  if (!wasEnterLast) return;
  const openedAt = performance.now();
  const waiting = new AbortController();
  const options = { capture: true, signal: waiting.signal };
  field.addEventListener("input", () => waiting.abort(), options);
  field.addEventListener(
    "keydown",
    (event) => {
      waiting.abort();
      if (event.key !== "Enter" || event.timeStamp - openedAt > SECOND_ENTER_MS) return;
      event.preventDefault();
      event.stopPropagation();
    },
    options,
  );
}

/** Calls back once no dialog is open, at once if none is. Returns the function that cancels it. */
function onceUncovered(callback: () => void): () => void {
  if (!isPageCovered()) {
    callback();
    return () => {};
  }
  const unsubscribe = subscribeToLayers(() => {
    // Wait for the rest of the render: it may replace the dialog by another.
    queueMicrotask(() => {
      if (isPageCovered() || isOver) return;
      end();
      callback();
    });
  });
  let isOver = false;
  const end = () => {
    isOver = true;
    unsubscribe();
  };
  return end;
}
