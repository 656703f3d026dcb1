import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import type { Task } from "@/lib/records/task";
import { newestLeafBelow } from "@/lib/threads/message-versions";
import { type AppState, awaitsNewThread, type StoredBot } from "../app-state";
import { type ThreadPatch, taskPatchFields } from "../settings/settings-patch";
import {
  bumpTranscriptGeneration,
  type Changes,
  changeItem,
  updateBotInState,
  withDeletedHere,
  withoutKey,
} from "./changes";
import { pruneModelVariantSessions } from "./model-variants";
import { reconcileActivity } from "./optimistic-activity";
import { reconcileQueuedWithMessages } from "./queued-messages";
import { replayBufferedEvents, withoutBufferedEvents } from "./thread-events";
import { refreshTranscript } from "./transcript";

export const threadChanges = {
  /** Shows the new thread immediately, so that anything typed from now on goes to it. */
  newTask: (state, { botId }) => ({
    ...updateBotInState(state, botId, withNewThread),
    selectedId: botId,
    activeView: "chat",
  }),

  newTaskSettled: (state, { botId }) =>
    updateBotInState(
      showFormerThread(state, botId),
      botId,
      ({ beforeNewThread: _, newThreadSettings: _chosen, ...bot }) => bot,
    ),

  /** The old thread stays visible until the new one's messages have loaded. */
  switchTask: (state, { botId, threadId }) => ({
    ...updateBotInState(withoutBufferedEvents(showFormerThread(state, botId), threadId), botId, (bot) => ({
      ...bot,
      openingThreadId: bot.threadId === threadId ? undefined : threadId,
    })),
    markedUnreadId: null,
    selectedId: botId,
    activeView: "chat",
  }),

  switchTaskSettled: (state, { botId }) => withoutOpeningThread(state, botId),

  taskSwitched(state, { bot }) {
    const stored = state.bots.find(({ id, threadId }) => id === bot.id && threadId === bot.threadId);
    return showThread(state, stored ? withStoredProgress(stored, bot) : bot);
  },

  renameTask: (state, { botId, threadId, title }) => changeTask(state, botId, threadId, (task) => ({ ...task, title })),

  updateTask: (state, { botId, threadId, patch }) => changeThreadSettings(state, botId, threadId, patch),

  deleteTask: (state, { threadId }) => withDeletedHere(state, threadId),

  switchBranch: (state, { botId, messageId }) =>
    updateBotInState(state, botId, (bot) => ({ ...bot, activeLeafId: newestLeafBelow(bot.messages, messageId) })),

  loadOlderMessages: (state, { threadId }) => ({
    ...state,
    loadingOlder: { ...state.loadingOlder, [threadId]: true },
  }),

  olderMessages(state, { threadId, generation, messages, hasMore }) {
    const loaded = { ...state, loadingOlder: withoutKey(state.loadingOlder, threadId) };
    if (generation !== (state.transcriptGeneration[threadId] ?? 0)) return loaded;
    const isShown = (thread: { readonly threadId: string }) => thread.threadId === threadId;
    return {
      ...loaded,
      bots: changeItem(state.bots, isShown, (bot) => withOlderMessages(bot, messages, hasMore)),
      groups: changeItem(state.groups, isShown, (group) => withOlderMessages(group, messages, hasMore)),
    };
  },
} satisfies Changes;

/** Switches the bot to the record's thread and replays that thread's buffered events. */
export function showThread(state: AppState, record: Bot): AppState {
  const shown = updateBotInState(bumpTranscriptGeneration(state, record.threadId), record.id, (stored) => {
    // If this is the thread that was being created, its optimistic messages are already shown and must stay.
    const wasBeingCreated = stored.threadId === "" && !stored.beforeNewThread?.tasks.some(hasThreadId(record.threadId));
    const isSameThread = stored.threadId === record.threadId || wasBeingCreated;
    const { messages, activeLeafId } = isSameThread ? refreshTranscript(stored, record) : record;
    return reconcileActivity({ ...stored, ...record, computer: record.computer, messages, activeLeafId });
  });
  const complete = replayBufferedEvents(shown, record.threadId);
  return pruneModelVariantSessions(
    reconcileQueuedWithMessages(
      complete,
      complete.bots.filter(({ id }) => id === record.id),
    ),
  );
}

/** Forgets the thread that the bot was to show next. */
export function withoutOpeningThread(state: AppState, botId: string): AppState {
  return updateBotInState(state, botId, (bot) => (bot.openingThreadId ? { ...bot, openingThreadId: undefined } : bot));
}

function withNewThread(bot: StoredBot): StoredBot {
  if (awaitsNewThread(bot)) return bot;
  const { serverActivity: _, openingThreadId: _replaced, ...beforeNewThread } = bot;
  return {
    ...beforeNewThread,
    threadId: "",
    messages: [],
    activeLeafId: null,
    hasMore: false,
    busy: false,
    activity: "idle",
    beforeNewThread,
  };
}

/** Leaves a thread that is still being created: restores the previous thread and replays its buffered events. */
function showFormerThread(state: AppState, botId: string): AppState {
  const bot = state.bots.find(({ id }) => id === botId);
  if (!bot?.beforeNewThread || !awaitsNewThread(bot)) return state;
  const { threadId, messages, activeLeafId, hasMore, busy, activity } = bot.beforeNewThread;
  const task = bot.tasks.find(hasThreadId(threadId)) ?? { busy, activity };
  const shown = { threadId, messages, activeLeafId, hasMore, busy: task.busy, activity: task.activity };
  const former = updateBotInState(state, botId, ({ serverActivity: _, ...stored }) => ({ ...stored, ...shown }));
  return replayBufferedEvents(former, threadId);
}

function hasThreadId(threadId: string): (task: Task) => boolean {
  return (task) => task.threadId === threadId;
}

/** Overlays the stored messages, activity and unread flags on a response, because the event stream may be newer. */
export function withStoredProgress(stored: StoredBot, response: Bot): Bot {
  const { unread, messages, activeLeafId, hasMore } = stored;
  const tasks = response.tasks.map((task) => {
    const known = stored.tasks.find(({ threadId }) => threadId === task.threadId);
    return known ? { ...task, busy: known.busy, activity: known.activity, unread: known.unread } : task;
  });
  return {
    ...response,
    tasks,
    busy: stored.busy && stored.serverActivity === undefined,
    activity: stored.serverActivity ?? stored.activity,
    unread,
    ...(messages.length > 0 && { messages, activeLeafId, hasMore }),
  };
}

export function changeThreadSettings(state: AppState, botId: string, threadId: string, patch: ThreadPatch): AppState {
  const fields = taskPatchFields(patch);
  if (!threadId) {
    return updateBotInState(state, botId, (bot) =>
      awaitsNewThread(bot) ? { ...bot, newThreadSettings: { ...bot.newThreadSettings, ...fields } } : bot,
    );
  }
  return pruneModelVariantSessions(changeTask(state, botId, threadId, (task) => ({ ...task, ...fields })));
}

function changeTask(state: AppState, botId: string, threadId: string, change: (task: Task) => Task): AppState {
  return updateBotInState(state, botId, (bot) => {
    const tasks = changeItem(bot.tasks, (task) => task.threadId === threadId, change);
    return tasks === bot.tasks ? bot : { ...bot, tasks };
  });
}

function withOlderMessages<Thread extends { readonly messages?: readonly ChatMessage[] }>(
  thread: Thread,
  older: readonly ChatMessage[],
  hasMore: boolean,
): Thread {
  const { messages = [] } = thread;
  const known = new Set(messages.map(({ id }) => id));
  return { ...thread, messages: [...older.filter(({ id }) => !known.has(id)), ...messages], hasMore };
}
