import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import type { Task } from "@/lib/records/task";
import { newestLeafBelow } from "@/lib/threads/message-versions";
import { type AppState, awaitsNewThread, type StoredBot } from "../app-state";
import { shownThreadFields, type ThreadPatch } from "../settings/settings-patch";
import { type Changes, changeBot, changeItem, withNewTranscript, withoutKey } from "./changes";
import { pruneModelVariants } from "./model-variants";
import { takeInQueuedMessages } from "./queued-messages";
import { replayKeptEvents, withoutKeptEvents } from "./thread-events";
import { refreshTranscript } from "./transcript";
import { workAsTold } from "./work-by-sending";

export const threadChanges = {
  /** Shows the new thread immediately, so that anything typed from now on goes to it. */
  newTask: (state, { botId }) => ({
    ...changeBot(state, botId, withNewThread),
    selectedId: botId,
    activeView: "chat",
  }),

  newTaskSettled: (state, { botId }) =>
    changeBot(
      showFormerThread(state, botId),
      botId,
      ({ beforeNewThread: _, newThreadSettings: _chosen, ...bot }) => bot,
    ),

  /** The old thread stays visible until the new one's messages have loaded. */
  switchTask: (state, { botId, threadId }) => ({
    ...withoutKeptEvents(showFormerThread(state, botId), threadId),
    markedUnreadId: null,
    selectedId: botId,
    activeView: "chat",
  }),

  taskSwitched(state, { bot }) {
    const held = state.bots.find(({ id, threadId }) => id === bot.id && threadId === bot.threadId);
    return showThread(state, held ? withHeldProgress(held, bot) : bot);
  },

  renameTask: (state, { botId, threadId, title }) => changeTask(state, botId, threadId, (task) => ({ ...task, title })),

  updateTask: (state, { botId, threadId, patch }) => changeThreadSettings(state, botId, threadId, patch),

  switchBranch: (state, { botId, messageId }) =>
    changeBot(state, botId, (bot) => ({ ...bot, activeLeafId: newestLeafBelow(bot.messages, messageId) })),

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
  const shown = changeBot(withNewTranscript(state, record.threadId), record.id, (held) => {
    // If this is the thread that was being created, its optimistic messages are already shown and must stay.
    const isMade = held.threadId === "" && !held.beforeNewThread?.tasks.some(isThread(record.threadId));
    const goesOn = held.threadId === record.threadId || isMade;
    const { messages, activeLeafId } = goesOn ? refreshTranscript(held, record) : record;
    return workAsTold({ ...held, ...record, computer: record.computer, messages, activeLeafId });
  });
  const complete = replayKeptEvents(shown, record.threadId);
  return pruneModelVariants(
    takeInQueuedMessages(
      complete,
      complete.bots.filter(({ id }) => id === record.id),
    ),
  );
}

function withNewThread(bot: StoredBot): StoredBot {
  if (awaitsNewThread(bot)) return bot;
  const { toldActivity: _, ...beforeNewThread } = bot;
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
  const task = bot.tasks.find(isThread(threadId)) ?? { busy, activity };
  const shown = { threadId, messages, activeLeafId, hasMore, busy: task.busy, activity: task.activity };
  const former = changeBot(state, botId, ({ toldActivity: _, ...held }) => ({ ...held, ...shown }));
  return replayKeptEvents(former, threadId);
}

function isThread(threadId: string): (task: Task) => boolean {
  return (task) => task.threadId === threadId;
}

/** Overlays the stored messages, activity and unread flags on a response, because the event stream may be newer. */
export function withHeldProgress(held: StoredBot, answer: Bot): Bot {
  const { unread, messages, activeLeafId, hasMore } = held;
  const tasks = answer.tasks.map((task) => {
    const known = held.tasks.find(({ threadId }) => threadId === task.threadId);
    return known ? { ...task, busy: known.busy, activity: known.activity, unread: known.unread } : task;
  });
  return {
    ...answer,
    tasks,
    busy: held.busy && held.toldActivity === undefined,
    activity: held.toldActivity ?? held.activity,
    unread,
    ...(messages.length > 0 && { messages, activeLeafId, hasMore }),
  };
}

export function changeThreadSettings(state: AppState, botId: string, threadId: string, patch: ThreadPatch): AppState {
  const fields = shownThreadFields(patch);
  if (!threadId) {
    return changeBot(state, botId, (bot) =>
      awaitsNewThread(bot) ? { ...bot, newThreadSettings: { ...bot.newThreadSettings, ...fields } } : bot,
    );
  }
  return pruneModelVariants(changeTask(state, botId, threadId, (task) => ({ ...task, ...fields })));
}

function changeTask(state: AppState, botId: string, threadId: string, change: (task: Task) => Task): AppState {
  return changeBot(state, botId, (bot) => {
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
