import { type RefObject, useLayoutEffect } from "react";
import { useAppMode } from "@/lib/app-mode/app-mode";
import { ignoreSecondEnter } from "@/lib/keyboard/ignore-second-enter";
import { hasPhoneKeyboard } from "@/lib/keyboard/send-key";
import { isPageCovered, subscribeToLayers } from "@/lib/overlays/layers";
import { selectedBot } from "./app-state";
import { useAppStore } from "./hooks";

/** Elements that keep the focus: a field that the user may be typing in when a thread has loaded, and the find bar. */
const KEEPS_FOCUS = 'input:not([type="search"]), textarea, [contenteditable="true"], [role="search"] *';

/**
 * Focuses a message box whenever its conversation opens, so that the user can type at once: when the box mounts, and
 * when the user opens a conversation or returns from Code or Design.
 *
 * Waits until no dialog is open. If the user has chosen a thread that is still loading, also waits until that thread is
 * shown, because the box belongs to the previous thread until then. Does nothing on a phone, whose keyboard would cover
 * the conversation.
 *
 * If the conversation replaces one that is gone, the box loses the focus instead: the user may still be typing to the
 * previous conversation, and Enter would send the text to another bot or thread.
 */
export function useFocusOnOpen(field: RefObject<HTMLElement | null>, isEnabled = true): void {
  const openings = useAppStore((state) => state.conversationOpenings);
  const isThreadLoading = useAppStore((state) => selectedBot(state)?.openingThreadId !== undefined);
  const isReplacement = useAppStore((state) => state.isReplacement);
  const mode = useAppMode();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening must rerun it
  useLayoutEffect(() => {
    if (isReplacement) {
      field.current?.blur();
      return undefined;
    }
    if (!isEnabled || isThreadLoading || mode !== "orvane" || hasPhoneKeyboard()) return undefined;
    return whenNoDialogIsOpen(() => {
      if (document.activeElement?.matches(KEEPS_FOCUS)) return;
      field.current?.focus({ preventScroll: true });
      if (field.current) ignoreSecondEnter(field.current);
    });
  }, [field, openings, isReplacement, isThreadLoading, mode, isEnabled]);
}

/** Calls back once no dialog is open, immediately if none is. Returns a function that cancels the wait. */
function whenNoDialogIsOpen(callback: () => void): () => void {
  if (!isPageCovered()) {
    callback();
    return () => {};
  }
  const unsubscribe = subscribeToLayers(() => {
    // Wait for the rest of the render: it may replace the dialog by another.
    queueMicrotask(() => {
      if (isPageCovered() || isOver) return;
      stopWaiting();
      callback();
    });
  });
  let isOver = false;
  const stopWaiting = () => {
    isOver = true;
    unsubscribe();
  };
  return stopWaiting;
}
