import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import type { ChatMessage } from "@/lib/records/message";
import { useAppStore, useDispatch } from "@/store";
import type { ReadingPlace } from "./reading-place";
import { drawnMessage, focusMessageView } from "./thread-focus";

const HIGHLIGHT_MS = 1800;
/** Who writes, or steps through matches, goes on with that. */
const KEEPS_FOCUS = 'input, textarea, [role="search"]';

export interface FocusedColumn {
  readonly threadId: string;
  readonly messages: readonly ChatMessage[];
  readonly place: RefObject<ReadingPlace | null>;
  /** Sees to it that the message at that place is drawn, and answers whether it was. */
  readonly draw: (index: number) => boolean;
}

/**
 * Brings the message that something in the app leads to into view, once it is among the thread's, and lets it stand out
 * for a moment. Answers its id until then, so that the group around it opens.
 */
export function useFocusMessage({ threadId, messages, place, draw }: FocusedColumn): string | undefined {
  const dispatch = useDispatch();
  const focus = useAppStore(({ focusMessage }) => focusMessage);
  const [drawn, setDrawn] = useState<{ readonly nonce: number; readonly isNew: boolean }>();
  const wanted = focus && !focus.consumed && focus.threadId === threadId ? focus : undefined;
  const isThere = wanted !== undefined && messages.some(({ id }) => id === wanted.messageId);

  const drawWanted = useEffectEvent(() => {
    if (!wanted) return;
    const wasDrawn = draw(messages.findIndex(({ id }) => id === wanted.messageId));
    setDrawn({ nonce: wanted.nonce, isNew: !wasDrawn });
  });
  const showWanted = useEffectEvent((isNew: boolean) => {
    const view = wanted && drawnMessage(wanted.messageId);
    if (!wanted || !view) return;
    place.current?.show(view, isNew);
    highlight(view);
    if (!document.activeElement?.closest(KEEPS_FOCUS)) focusMessageView(view);
    dispatch({ type: "focusMessageConsumed", nonce: wanted.nonce });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each request is answered, also for the same message
  useEffect(() => {
    if (isThere) drawWanted();
  }, [isThere, wanted?.nonce]);
  useEffect(() => {
    if (drawn) showWanted(drawn.isNew);
  }, [drawn]);
  return wanted?.messageId;
}

function highlight(element: Element): void {
  const ring = { outline: "2px solid var(--color-focus)", outlineOffset: "6px", borderRadius: "var(--radius-md)" };
  element.animate([ring, { ...ring, offset: 0.8 }, { ...ring, outlineColor: "transparent" }], HIGHLIGHT_MS);
}
