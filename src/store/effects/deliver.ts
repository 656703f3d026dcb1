import type { ChatMessage } from "@/lib/records/message";
import type { StoreAccess } from "./effect";
import { request } from "./request";

/** A sent message is either added to its thread or queued behind a running turn. */
export interface SendResponse {
  readonly threadId?: string;
  readonly message?: ChatMessage;
  readonly queued?: boolean;
  readonly queueId?: string;
  readonly reason?: string;
  /** True if the backend had accepted this send id before, and ignored the repeated message. */
  readonly duplicate?: boolean;
}

interface SteerResponse {
  readonly steered?: boolean;
  readonly threadId?: string;
  readonly messages?: readonly ChatMessage[];
  readonly queueIds?: readonly string[];
}

/**
 * Sends a message and replaces or removes its optimistic version. Sends to one bot or group are serialised, so that
 * messages keep their order and only the first one creates a new thread.
 */
export async function deliverMessage(
  store: StoreAccess,
  { to, sendId, text }: { readonly to: string; readonly sendId: string; readonly text: string },
  post: () => Promise<SendResponse>,
): Promise<void> {
  try {
    const { threadId, message, queued, queueId, reason, duplicate } = await store.runInOrder(messageOrderKey(to), post);
    if (threadId && message) {
      store.applyAction({ type: "messageAdded", threadId, message });
    } else if (queued && threadId && queueId) {
      store.applyAction({ type: "optimisticMessageRemoved", sendId });
      store.applyAction({ type: "pendingQueued", threadId, queueId, text, ...(reason === "capacity" && { reason }) });
    } else if (duplicate) {
      store.applyAction({ type: "optimisticMessageRemoved", sendId });
    }
  } catch (error) {
    store.applyAction({ type: "optimisticMessageRemoved", sendId });
    throw error;
  }
}

/**
 * Stops the work of a bot or group. If a message is still being accepted, `stop` runs again afterwards, because the
 * message would start a new turn. If the thread is still being created (`hasThread` is false), `stop` runs only after
 * the message was accepted, which creates the thread.
 */
export async function stopWork(
  store: StoreAccess,
  to: string,
  stop: () => Promise<void>,
  hasThread = true,
): Promise<void> {
  const isAccepting = store.isPending(messageOrderKey(to));
  const later = isAccepting || !hasThread ? store.runInOrder(messageOrderKey(to), stop) : undefined;
  await Promise.all([hasThread && stop(), later]);
}

/** The `runInOrder` key that serialises messages to a bot or group. */
function messageOrderKey(id: string): string {
  return `messages to ${id}`;
}

/** Injects a queued message into the running turn. */
export async function steerQueuedMessage(
  store: StoreAccess,
  path: readonly string[],
  threadId?: string,
): Promise<void> {
  const response = await request<SteerResponse>("POST", [...path, "steer"], { threadId });
  const steeredThread = response.steered ? response.threadId : undefined;
  if (!steeredThread) return;
  for (const message of response.messages ?? [])
    store.applyAction({ type: "messageAdded", threadId: steeredThread, message });
  for (const queueId of response.queueIds ?? []) {
    store.applyAction({ type: "consumePendingQueued", threadId: steeredThread, queueId });
  }
}
