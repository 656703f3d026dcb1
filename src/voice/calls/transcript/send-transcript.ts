import { type CallTurn, formatCallTranscript } from "@shared/voice/call-transcript";
import { botDraftId, type OutboxItem } from "@/lib/drafts/draft";
import { addToOutbox, awaitOutboxItem, removeOutboxItem } from "@/lib/drafts/outbox";
import type { useStore } from "@/store";

export interface CalledThread {
  readonly store: ReturnType<typeof useStore>;
  readonly botId: string;
  /** The thread that the call belongs to, whatever thread the user opens meanwhile. */
  readonly threadId: string;
}

/** Sends what was said to the thread. If that fails, it stays above the composer as an unsent message. */
export function sendTranscript(thread: CalledThread, turns: readonly CallTurn[], startedAt: number): void {
  if (turns.length === 0) return;
  const { store, botId, threadId } = thread;
  const draftId = botDraftId(botId, threadId);
  const { sendId, requestText: text } = addTranscriptToOutbox(thread, turns, startedAt);
  store.dispatch({
    type: "send",
    botId,
    threadId,
    text,
    sendId,
    onSent: () => removeOutboxItem(draftId, sendId),
    onError: () => awaitOutboxItem(draftId, sendId, false),
  });
}

export function addTranscriptToOutbox(
  { store, botId, threadId }: CalledThread,
  turns: readonly CallTurn[],
  startedAt: number,
): OutboxItem {
  const agentName = store.state().bots.find(({ id }) => id === botId)?.name ?? "";
  const requestText = formatCallTranscript({ agentName, turns, startedAt, endedAt: Date.now() });
  const [text = ""] = requestText.split("\n", 1);
  return addToOutbox(botDraftId(botId, threadId), { threadId, text, requestText });
}
