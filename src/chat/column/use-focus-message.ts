import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import type { ChatMessage } from "@/lib/records/message";
import { findText, highlightRanges } from "@/lib/text/marked-text";
import { useAppStore, useDispatch } from "@/store";
import type { ScrollAnchor } from "./scroll-anchor";
import { focusMessageView, messageElement } from "./thread-focus";

const HIGHLIGHT_MS = 1800;
/**
 * Elements that keep the focus when a message is scrolled to, so that typing or stepping through search hits is not
 * interrupted.
 */
const KEEPS_FOCUS = 'input, textarea, [role="search"]';

export interface FocusedColumn {
  readonly threadId: string;
  readonly messages: readonly ChatMessage[];
  readonly anchor: RefObject<ScrollAnchor | null>;
  /** Loads a page of older messages, if there are any. */
  readonly loadOlder: () => void;
  /** Ensures that the message at `index` is rendered. Returns whether it already was. */
  readonly ensureRendered: (index: number) => boolean;
}

/**
 * Handles the store's `focusMessage` request. Loads older messages up to the requested one, scrolls to it or to the
 * requested words in it, and highlights it briefly. Returns the message's id until it has been shown, so that a
 * collapsed group around it can open.
 */
export function useFocusMessage({
  threadId,
  messages,
  anchor,
  loadOlder,
  ensureRendered,
}: FocusedColumn): string | undefined {
  const dispatch = useDispatch();
  const focus = useAppStore(({ focusMessage }) => focusMessage);
  const [rendered, setRendered] = useState<{ readonly nonce: number; readonly isNew: boolean }>();
  const wanted = focus && !focus.consumed && focus.threadId === threadId ? focus : undefined;
  const isLoaded = wanted !== undefined && messages.some(({ id }) => id === wanted.messageId);

  const loadTowardsWanted = useEffectEvent(() => {
    if (wanted && !isLoaded) loadOlder();
  });
  const firstId = messages[0]?.id;
  // A failed request does not change the first message, so it is not repeated until the user asks again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it must rerun for each request and each loaded page
  useEffect(() => loadTowardsWanted(), [wanted?.nonce, firstId]);

  const renderWanted = useEffectEvent(() => {
    if (!wanted) return;
    const wasRendered = ensureRendered(messages.findIndex(({ id }) => id === wanted.messageId));
    setRendered({ nonce: wanted.nonce, isNew: !wasRendered });
  });
  const showWanted = useEffectEvent((isNew: boolean) => {
    const view = wanted && messageElement(wanted.messageId);
    if (!wanted || !view) return;
    const found = wanted.text ? findText(view, wanted.text) : [];
    anchor.current?.scrollToElement(found.find((range) => range.getClientRects().length > 0) ?? view, isNew);
    highlight(view);
    clearFoundText();
    clearFoundText = highlightRanges({ "found-text-current": found });
    if (!document.activeElement?.closest(KEEPS_FOCUS)) focusMessageView(view);
    dispatch({ type: "focusMessageConsumed", nonce: wanted.nonce });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new request must rerun it, even for one message
  useEffect(() => {
    if (isLoaded) renderWanted();
  }, [isLoaded, wanted?.nonce]);
  useEffect(() => {
    if (rendered) showWanted(rendered.isNew);
  }, [rendered]);
  useEffect(() => () => clearFoundText(), []);
  return wanted?.messageId;
}

/** Removes the marks from the words that were last scrolled to. */
export let clearFoundText = () => {};

function highlight(element: Element): void {
  const ring = { outline: "2px solid var(--color-focus)", outlineOffset: "6px", borderRadius: "var(--radius-md)" };
  element.animate([ring, { ...ring, offset: 0.8 }, { ...ring, outlineColor: "transparent" }], HIGHLIGHT_MS);
}
