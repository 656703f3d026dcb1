import type { ChatMessage } from "@/lib/records/message";
import type { AppState, MascotMotion, StoredBot, ThreadEvent } from "../app-state";
import {
  bumpTranscriptGeneration,
  type Changes,
  changeItem,
  updateBotInState,
  withMascotMotion,
  withoutKey,
} from "./changes";
import { settleOptimisticActivity } from "./optimistic-activity";
import {
  addMessage,
  changeGroupMessages,
  confirmedLeafOf,
  replaceMessage,
  showLeaf,
  type Transcript,
} from "./transcript";

/**
 * The maximum number of buffered events per thread. The store holds messages only for shown threads; events for a bot's
 * other threads are buffered and replayed when that thread opens.
 */
const MAX_BUFFERED_EVENTS = 256;

export const threadEventChanges = {
  messageAdded(state, { threadId, message }) {
    const bot = botShowingThread(state, threadId);
    if (!bot) return changeGroupThread(state, threadId, (group) => withMessagesInTimeOrder(addMessage(group, message)));
    const changed = addMessage(bot, message);
    if (changed === bot) return state;
    const replacesOptimistic = changed.messages.length === bot.messages.length;
    const added = updateBotInState(state, bot.id, () => settleOptimisticActivity(changed));
    const motion = replacesOptimistic ? undefined : motionOf(message);
    return motion ? withMascotMotion(added, bot.id, motion) : added;
  },

  messagePatched(state, { threadId, message }) {
    const bot = botShowingThread(state, threadId);
    if (!bot) return changeGroupThread(state, threadId, (group) => replaceMessage(group, message));
    const changed = replaceMessage(bot, message);
    if (changed === bot) return state;
    const patched = updateBotInState(state, bot.id, () => changed);
    const motion = hasNewOutcome(bot, message) && motionOf(message);
    return motion ? withMascotMotion(patched, bot.id, motion) : patched;
  },

  threadActive(state, { threadId, activeLeafId }) {
    const bot = botShowingThread(state, threadId);
    if (!bot || confirmedLeafOf(bot) === activeLeafId) return state;
    return updateBotInState(bumpTranscriptGeneration(state, threadId), bot.id, (shown) =>
      showLeaf(shown, activeLeafId),
    );
  },
} satisfies Changes;

export function isThreadEvent(action: { readonly type: string }): action is ThreadEvent {
  return Object.hasOwn(threadEventChanges, action.type);
}

/** Whether the event is for a bot's thread that is not currently shown. */
export function isInBackground(state: AppState, { threadId }: ThreadEvent): boolean {
  if (botShowingThread(state, threadId)) return false;
  return state.bots.some(({ tasks }) => tasks.some((task) => task.threadId === threadId));
}

export function bufferEvent(state: AppState, event: ThreadEvent): AppState {
  const buffered = state.backgroundThreadEvents[event.threadId] ?? [];
  const events = [...buffered.filter((earlier) => !isOutdatedBy(earlier, event)), event].slice(-MAX_BUFFERED_EVENTS);
  return { ...state, backgroundThreadEvents: { ...state.backgroundThreadEvents, [event.threadId]: events } };
}

export function replayBufferedEvents(state: AppState, threadId: string): AppState {
  const buffered = state.backgroundThreadEvents[threadId] ?? [];
  return buffered.reduce(applyThreadEvent, withoutBufferedEvents(state, threadId));
}

export function withoutBufferedEvents(state: AppState, threadId: string): AppState {
  const backgroundThreadEvents = withoutKey(state.backgroundThreadEvents, threadId);
  return backgroundThreadEvents === state.backgroundThreadEvents ? state : { ...state, backgroundThreadEvents };
}

function applyThreadEvent(state: AppState, event: ThreadEvent): AppState {
  switch (event.type) {
    case "messageAdded":
      return threadEventChanges.messageAdded(state, event);
    case "messagePatched":
      return threadEventChanges.messagePatched(state, event);
    case "threadActive":
      return threadEventChanges.threadActive(state, event);
  }
}

/** Whether `event` supersedes `earlier`. Each patch carries the whole message, so only the latest one is needed. */
function isOutdatedBy(earlier: ThreadEvent, event: ThreadEvent): boolean {
  if (earlier.type !== event.type || event.type === "messageAdded") return false;
  if (event.type === "threadActive") return true;
  return earlier.type === "messagePatched" && earlier.message.id === event.message.id;
}

function botShowingThread(state: AppState, threadId: string): StoredBot | undefined {
  return state.bots.find((bot) => bot.threadId === threadId);
}

function changeGroupThread(state: AppState, threadId: string, change: (thread: Transcript) => Transcript): AppState {
  const groups = changeItem(
    state.groups,
    (group) => group.threadId === threadId,
    (group) => changeGroupMessages(group, change),
  );
  return groups === state.groups ? state : { ...state, groups };
}

/** Sorts a group's messages by time if the newest one arrived out of order: they come from several sessions. */
function withMessagesInTimeOrder(thread: Transcript): Transcript {
  const [before, last] = thread.messages.slice(-2);
  if (!before || !last || before.at <= last.at) return thread;
  return { ...thread, messages: thread.messages.toSorted((one, other) => one.at - other.at) };
}

/** Whether a tool step's outcome changed. Other updates must not animate the avatar, or it would never be still. */
function hasNewOutcome({ messages }: StoredBot, message: ChatMessage): boolean {
  if (message.kind !== "activity") return false;
  const held = messages.findLast(({ id }) => id === message.id);
  return held?.kind !== "activity" || held.tool.ok !== message.tool.ok;
}

function motionOf(message: ChatMessage): MascotMotion | undefined {
  if (message.kind === "options") return "thinking";
  if (message.kind === "text") return message.role === "bot" ? "blink" : message.queueId ? "working" : undefined;
  if (message.kind !== "activity") return undefined;
  return message.tool.ok === undefined ? "working" : message.tool.ok ? "success" : "failure";
}
