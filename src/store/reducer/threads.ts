import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import type { Task } from "@/lib/records/task";
import { newestLeafBelow } from "@/lib/threads/message-versions";
import type { AppState, StoredBot } from "../app-state";
import { shownThreadFields, type ThreadPatch } from "../settings/settings-patch";
import { type Changes, changeBot, changeItem, withNewTranscript, withoutKey } from "./changes";
import { pruneModelVariants } from "./model-variants";
import { takeInQueuedMessages } from "./queued-messages";
import { replayKeptEvents, withoutKeptEvents } from "./thread-events";
import { refreshTranscript } from "./transcript";
import { workAsTold } from "./work-by-sending";

export const threadChanges = {
  newTask: (state, { botId }) => ({ ...state, selectedId: botId, activeView: "chat" }),

  /** The old thread stays on screen until the messages of the new one are there. */
  switchTask: (state, { botId, threadId }) => ({
    ...withoutKeptEvents(state, threadId),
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

/** Puts a bot's record with another thread on screen, and with it what has arrived for that thread meanwhile. */
export function showThread(state: AppState, record: Bot): AppState {
  const shown = changeBot(withNewTranscript(state, record.threadId), record.id, (held) => {
    // A bot's first thread is made by its first message, which already stands on screen.
    const goesOn = held.threadId === record.threadId || held.threadId === "";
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

/** An answer, with what the event stream has told about the bot's work since the answer was written. */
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
