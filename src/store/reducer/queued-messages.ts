import type { ChatMessage } from "@/lib/records/message";
import type { QueuedMessages } from "@/lib/records/stream-frame";
import type { AppState } from "../app-state";
import { type Changes, withoutKey } from "./changes";

/**
 * The number of consumed queue ids to remember. The response that a message was queued can arrive after the frame that
 * delivers the message. An id that is already consumed must therefore not be shown as queued.
 */
const CONSUMED_QUEUE_CAP = 64;

export const queuedMessageChanges = {
  pendingQueued(state, { type: _, threadId, ...queued }) {
    if (state.consumedQueueIds.includes(queued.queueId)) {
      return { ...state, consumedQueueIds: state.consumedQueueIds.filter((id) => id !== queued.queueId) };
    }
    const waiting = state.pendingQueued[threadId] ?? [];
    if (waiting.some(({ queueId }) => queueId === queued.queueId)) return state;
    return { ...state, pendingQueued: { ...state.pendingQueued, [threadId]: [...waiting, queued] } };
  },

  consumePendingQueued: (state, { threadId, queueId }) =>
    markQueueIdsConsumed(withoutQueued(state, threadId, queueId), [queueId]),

  cancelQueued(state, { botId, threadId, queueId }) {
    const bot = state.bots.find(({ id }) => id === botId);
    return bot ? markQueueIdsConsumed(withoutQueued(state, threadId || bot.threadId, queueId), [queueId]) : state;
  },

  cancelGroupQueued: (state, { threadId, queueId }) => withoutQueued(state, threadId, queueId),

  botQueues: (state, { queues }) =>
    reconcileQueuedWithMessages(applyServerQueues(state, queues), [...state.bots, ...state.groups]),
} satisfies Changes;

/** Replaces the bots' queues with the backend's. Group queues are preserved, because the backend does not list them. */
export function applyServerQueues(state: AppState, queues: QueuedMessages): AppState {
  const groupThreads = new Set(
    state.groups.flatMap(({ threadId, tasks }) => [threadId, ...tasks.map((task) => task.threadId)]),
  );
  const known = Object.entries(state.pendingQueued);
  const gone = known
    .filter(([threadId]) => !groupThreads.has(threadId))
    .flatMap(([threadId, waiting]) => waiting.filter(({ queueId }) => !isListed(queues, threadId, queueId)));
  const pendingQueued = { ...queues, ...Object.fromEntries(known.filter(([threadId]) => groupThreads.has(threadId))) };
  return markQueueIdsConsumed(
    { ...state, pendingQueued },
    gone.map(({ queueId }) => queueId),
  );
}

/** Removes queue entries that have since arrived as messages. */
export function reconcileQueuedWithMessages(
  state: AppState,
  threads: readonly { readonly messages?: readonly ChatMessage[] }[],
): AppState {
  const arrived = threads
    .flatMap(({ messages = [] }) => messages)
    .flatMap((message) => (message.kind === "text" && message.queueId ? [{ id: message.queueId, at: message.at }] : []))
    .toSorted((one, other) => one.at - other.at)
    .map(({ id }) => id);
  if (arrived.length === 0) return state;
  const pendingQueued = Object.fromEntries(
    Object.entries(state.pendingQueued)
      .map(([threadId, waiting]) => [threadId, waiting.filter(({ queueId }) => !arrived.includes(queueId))] as const)
      .filter(([, waiting]) => waiting.length > 0),
  );
  const consumedQueueIds = addCappedKey([], [...arrived, ...state.consumedQueueIds]);
  return { ...state, pendingQueued, consumedQueueIds };
}

function markQueueIdsConsumed(state: AppState, queueIds: readonly string[]): AppState {
  if (queueIds.length === 0) return state;
  return { ...state, consumedQueueIds: addCappedKey(state.consumedQueueIds, queueIds) };
}

/** Appends ids without duplicates and drops the oldest beyond the cap. */
function addCappedKey(known: readonly string[], added: readonly string[]): readonly string[] {
  return [...new Set([...known, ...added])].slice(-CONSUMED_QUEUE_CAP);
}

function withoutQueued(state: AppState, threadId: string, queueId: string): AppState {
  const waiting = state.pendingQueued[threadId]?.filter((queued) => queued.queueId !== queueId);
  if (!waiting) return state;
  const pendingQueued =
    waiting.length > 0 ? { ...state.pendingQueued, [threadId]: waiting } : withoutKey(state.pendingQueued, threadId);
  return { ...state, pendingQueued };
}

function isListed(queues: QueuedMessages, threadId: string, queueId: string): boolean {
  return queues[threadId]?.some((queued) => queued.queueId === queueId) ?? false;
}
