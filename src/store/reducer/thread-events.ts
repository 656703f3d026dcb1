import type { ChatMessage } from "@/lib/records/message";
import type { ThreadEvent } from "../app-state";
import type { AppState, MascotMotion, StoredBot } from "../app-state";
import { type Changes, changeBot, changeItem, withMotion, withNewTranscript, withoutKey } from "./changes";
import { addMessage, changeGroupMessages, replaceMessage, showLeaf, type Transcript, toldLeafOf } from "./transcript";
import { workAfterSending } from "./work-by-sending";

/**
 * The maximum number of buffered events per thread. The store holds messages only for shown threads; events for a bot's
 * other threads are buffered and replayed when that thread opens.
 */
const EVENTS_KEPT = 256;

export const threadEventChanges = {
  messageAdded(state, { threadId, message }) {
    const bot = shownIn(state, threadId);
    if (!bot) return changeGroupThread(state, threadId, (group) => addMessage(group, message));
    const changed = addMessage(bot, message);
    if (changed === bot) return state;
    const replacesCopy = changed.messages.length === bot.messages.length;
    const added = changeBot(state, bot.id, () => workAfterSending(changed));
    const motion = replacesCopy ? undefined : motionOf(message);
    return motion ? withMotion(added, bot.id, motion) : added;
  },

  messagePatched(state, { threadId, message }) {
    const bot = shownIn(state, threadId);
    if (!bot) return changeGroupThread(state, threadId, (group) => replaceMessage(group, message));
    const changed = replaceMessage(bot, message);
    if (changed === bot) return state;
    const patched = changeBot(state, bot.id, () => changed);
    const motion = hasNewOutcome(bot, message) && motionOf(message);
    return motion ? withMotion(patched, bot.id, motion) : patched;
  },

  threadActive(state, { threadId, activeLeafId }) {
    const bot = shownIn(state, threadId);
    if (!bot || toldLeafOf(bot) === activeLeafId) return state;
    return changeBot(withNewTranscript(state, threadId), bot.id, (shown) => showLeaf(shown, activeLeafId));
  },
} satisfies Changes;

export function isThreadEvent(action: { readonly type: string }): action is ThreadEvent {
  return Object.hasOwn(threadEventChanges, action.type);
}

/** Whether the event is for a bot's thread that is not currently shown. */
export function isInBackground(state: AppState, { threadId }: ThreadEvent): boolean {
  if (shownIn(state, threadId)) return false;
  return state.bots.some(({ tasks }) => tasks.some((task) => task.threadId === threadId));
}

export function keepForLater(state: AppState, event: ThreadEvent): AppState {
  const kept = state.backgroundThreadEvents[event.threadId] ?? [];
  const events = [...kept.filter((earlier) => !isOutdatedBy(earlier, event)), event].slice(-EVENTS_KEPT);
  return { ...state, backgroundThreadEvents: { ...state.backgroundThreadEvents, [event.threadId]: events } };
}

export function replayKeptEvents(state: AppState, threadId: string): AppState {
  const kept = state.backgroundThreadEvents[threadId] ?? [];
  return kept.reduce(applyThreadEvent, withoutKeptEvents(state, threadId));
}

export function withoutKeptEvents(state: AppState, threadId: string): AppState {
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

function shownIn(state: AppState, threadId: string): StoredBot | undefined {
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
