import type { LiveThread } from "../../threads/live-threads";
import { holdSendLock } from "./other-tabs";

/** Tracks one outgoing message. The sender must finish with `markDelivered` or `giveUp`. */
export interface SendTracker {
  readonly rowId: string;
  /** Aborted when the user stops the thread; the message must then not be sent. */
  readonly signal: AbortSignal;
  /** Resolves once all earlier messages in the thread are delivered or abandoned. */
  readonly earlierSends: Promise<unknown>;
  /** Marks the message as accepted by the agent. Its echo may still be on its way. */
  markDelivered(): void;
  giveUp(): void;
}

interface TrackedSend {
  readonly rowId: string;
  readonly cancellation: AbortController;
  deliveredAt?: number;
  readonly settled: Promise<void>;
  readonly settle: () => void;
}

/** The longest expected delay between a prompt's response and the event that echoes the message. */
const ECHO_TIMEOUT_MS = 5000;

/** The in-flight sends of each thread, oldest first. */
const sends = new Map<string, readonly TrackedSend[]>();

export function trackThreadSend(threadId: string, rowId: string): SendTracker {
  const earlier = sendsOf(threadId);
  let settle = () => {};
  const settled = new Promise<void>((resolve) => {
    settle = resolve;
  });
  const send: TrackedSend = { rowId, cancellation: new AbortController(), settled, settle };
  sends.set(threadId, [...earlier, send]);
  holdSendLock(threadId, settled);
  return {
    rowId,
    signal: send.cancellation.signal,
    earlierSends: Promise.all(earlier.map((other) => other.settled)),
    markDelivered() {
      send.deliveredAt = Date.now();
      settle();
    },
    giveUp() {
      sends.set(
        threadId,
        sendsOf(threadId).filter((other) => other !== send),
      );
      settle();
    },
  };
}

/** Cancels the thread's undelivered sends and returns their row ids. */
export function cancelThreadSends(threadId: string): readonly string[] {
  const waiting = sendsOf(threadId).filter(({ deliveredAt }) => deliveredAt === undefined);
  for (const send of waiting) {
    send.cancellation.abort();
    send.settle();
  }
  return waiting.map(({ rowId }) => rowId);
}

/** Whether this page is currently sending the message. */
export function isSendTracked(threadId: string, rowId: string): boolean {
  return sendsOf(threadId).some((send) => send.rowId === rowId);
}

/**
 * Whether a user message is undelivered or not yet echoed. While it is, an idle report from the agent does not end the
 * turn.
 */
export function isMessageInFlight({ threadId, conversation }: LiveThread): boolean {
  return sendsOf(threadId).some(
    ({ rowId, cancellation, deliveredAt }) =>
      !cancellation.signal.aborted &&
      (deliveredAt === undefined || conversation.sent.some(({ row }) => row.id === rowId)),
  );
}

/** The thread's sends, without those delivered so long ago that their echo should have arrived. */
function sendsOf(threadId: string): readonly TrackedSend[] {
  const now = Date.now();
  return (sends.get(threadId) ?? []).filter(({ deliveredAt = now }) => now - deliveredAt < ECHO_TIMEOUT_MS);
}
