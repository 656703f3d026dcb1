import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { getLiveRecord, type LiveThread } from "../../threads/live-threads";
import { holdSendLock } from "./other-tabs";

/** Tracks one outgoing message. The sender must finish with `markDelivered` or `giveUp`. */
export interface SendTracker {
  readonly rowId: string;
  /** Aborted when the user stops the thread; the message must then not be sent. */
  readonly signal: AbortSignal;
  /**
   * Resolves once all earlier messages in the thread are delivered or abandoned, with what they passed to `giveUp`.
   */
  readonly earlierSends: Promise<readonly unknown[]>;
  /** Marks the message as accepted by the agent. Its echo may still be on its way. */
  markDelivered(): void;
  /** Tracks another message from now on. It keeps its place before later messages. */
  continueWith(rowId: string): void;
  /**
   * Pass the error if the agent was unreachable. The later messages then fail too, because they may depend on this one.
   */
  giveUp(unreachable?: unknown): void;
  /** Sets the promise that `awaitCancelledSends` waits for. */
  endWith(ended: Promise<void>): void;
}

interface TrackedSend {
  rowId: string;
  readonly cancellation: AbortController;
  deliveredAt?: number;
  readonly settled: Promise<unknown>;
  readonly settle: (unreachable?: unknown) => void;
  /** Resolves once the message is delivered, or recorded as not sent. */
  ended?: Promise<void>;
}

/** The longest expected delay between a prompt's response and the event that echoes the message. */
const ECHO_TIMEOUT_MS = 5000;
/** The same for a thread without an event stream. The echo then arrives with the history, which can load for minutes. */
const LISTED_ECHO_TIMEOUT_MS = 10 * 60_000;

/** The time after which closing the page needs a confirmation. Most messages are delivered sooner. */
const CONFIRM_CLOSE_AFTER_MS = 1000;

/** The in-flight sends of each thread, oldest first. */
const sends = new Map<string, readonly TrackedSend[]>();

export function trackThreadSend(threadId: string, rowId: string): SendTracker {
  const earlier = sendsOf(threadId);
  let settle: TrackedSend["settle"] = () => {};
  const settled = new Promise<unknown>((resolve) => {
    settle = resolve;
  });
  const send: TrackedSend = { rowId, cancellation: new AbortController(), settled, settle };
  sends.set(threadId, [...earlier, send]);
  holdSendLock(threadId, settled);
  // If the page closes while the bot's computer starts, nothing sends the message until the user returns.
  globalThis.window?.setTimeout(() => confirmPageCloseDuring(settled), CONFIRM_CLOSE_AFTER_MS);
  return {
    get rowId() {
      return send.rowId;
    },
    signal: send.cancellation.signal,
    earlierSends: Promise.all(earlier.map((other) => other.settled)),
    markDelivered() {
      send.deliveredAt = Date.now();
      settle();
    },
    continueWith(nextRowId) {
      send.rowId = nextRowId;
    },
    giveUp(unreachable) {
      sends.set(
        threadId,
        sendsOf(threadId).filter((other) => other !== send),
      );
      settle(unreachable);
    },
    endWith(ended) {
      send.ended = ended;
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

/** Resolves once the sends that `cancelThreadSends` has just cancelled are recorded as not sent. */
export async function awaitCancelledSends(threadId: string): Promise<void> {
  const cancelled = sendsOf(threadId).filter(({ cancellation }) => cancellation.signal.aborted);
  await Promise.all(cancelled.map(({ ended }) => ended));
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
  const timeout = getLiveRecord(threadId)?.stream ? ECHO_TIMEOUT_MS : LISTED_ECHO_TIMEOUT_MS;
  return (sends.get(threadId) ?? []).filter(({ deliveredAt = now }) => now - deliveredAt < timeout);
}
