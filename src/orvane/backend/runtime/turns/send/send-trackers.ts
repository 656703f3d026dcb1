import type { LiveThread } from "../../threads/live-threads";
import { tellOtherPages } from "./other-pages";

/** The way of one message to the agent. It ends with `deliver` or `giveUp`. */
export interface SendTracker {
  readonly rowId: string;
  /** Stops when the person stops the thread meanwhile: the message must not go out any more. */
  readonly signal: AbortSignal;
  /** Resolved once the messages that were written before this one are through or given up. */
  readonly inTurn: Promise<unknown>;
  /** The agent has the message, and its copy is on its way here. */
  deliver(): void;
  giveUp(): void;
}

interface TrackedSend {
  readonly rowId: string;
  readonly cancellation: AbortController;
  deliveredAt?: number;
  readonly isThrough: Promise<void>;
  readonly letOthersThrough: () => void;
}

/** Answers may overtake events, but not by more. */
const COPY_ARRIVES_WITHIN_MS = 5000;

/** The messages of each thread that are under way, in the order in which they were written. */
const sends = new Map<string, readonly TrackedSend[]>();

export function trackThreadSend(threadId: string, rowId: string): SendTracker {
  const earlier = sendsOf(threadId);
  let letOthersThrough = () => {};
  const isThrough = new Promise<void>((resolve) => {
    letOthersThrough = resolve;
  });
  const send: TrackedSend = { rowId, cancellation: new AbortController(), isThrough, letOthersThrough };
  sends.set(threadId, [...earlier, send]);
  tellOtherPages(threadId, isThrough);
  return {
    rowId,
    signal: send.cancellation.signal,
    inTurn: Promise.all(earlier.map((other) => other.isThrough)),
    deliver() {
      send.deliveredAt = Date.now();
      letOthersThrough();
    },
    giveUp() {
      sends.set(
        threadId,
        sendsOf(threadId).filter((other) => other !== send),
      );
      letOthersThrough();
    },
  };
}

/** Keeps back what has not gone out yet, and answers the rows of that. */
export function cancelThreadSends(threadId: string): readonly string[] {
  const waiting = sendsOf(threadId).filter(({ deliveredAt }) => deliveredAt === undefined);
  for (const send of waiting) {
    send.cancellation.abort();
    send.letOthersThrough();
  }
  return waiting.map(({ rowId }) => rowId);
}

/** Whether somebody looks after a sent message. */
export function isSendTracked(threadId: string, rowId: string): boolean {
  return sendsOf(threadId).some((send) => send.rowId === rowId);
}

/**
 * Whether the agent has yet to see something that the person has written, or this page has yet to hear of it: until
 * then nothing that the agent reports is the end of the turn.
 */
export function isMessageUnderWay({ threadId, conversation }: LiveThread): boolean {
  return sendsOf(threadId).some(
    ({ rowId, cancellation, deliveredAt }) =>
      !cancellation.signal.aborted &&
      (deliveredAt === undefined || conversation.sent.some(({ row }) => row.id === rowId)),
  );
}

/** Without those whose copies must have come by now. */
function sendsOf(threadId: string): readonly TrackedSend[] {
  const now = Date.now();
  return (sends.get(threadId) ?? []).filter(({ deliveredAt = now }) => now - deliveredAt < COPY_ARRIVES_WITHIN_MS);
}
