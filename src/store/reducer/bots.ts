import { teamOf } from "@/lib/bots/team";
import type { Bot } from "@/lib/records/bot";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { type AppState, awaitsNewThread, type StoredBot } from "../app-state";
import { botPatchFields } from "../settings/settings-patch";
import { type Changes, changeItem, fallbackBotId, updateBotInState, withMascotMotion, withoutKey } from "./changes";
import { pruneModelVariantSessions } from "./model-variants";
import { reconcileActivity } from "./optimistic-activity";
import { applyServerQueues, reconcileQueuedWithMessages } from "./queued-messages";
import { withRunsSeen } from "./routines";
import { withoutBufferedEvents } from "./thread-events";
import { changeThreadSettings, showThread, withoutOpeningThread, withStoredProgress } from "./threads";
import { refreshTranscript } from "./transcript";

export const botChanges = {
  hydrate(state, { bots, groups, sections, computerControl, botQueuedMessages, resumeId }) {
    const loaded: AppState = {
      ...state,
      hydrated: true,
      bots: bots.map((bot) => {
        const stored = state.bots.find(({ id }) => id === bot.id);
        const isKept = stored && (stored.threadId === bot.threadId || awaitsNewThread(stored));
        return isKept ? mergeRecord(stored, bot) : bot;
      }),
      groups: reuseUnchanged(state.groups, groups),
      sections: reuseUnchanged(state.sections, sections),
      computerControl,
      selectedId: selectionAfterLoad(state.selectedId, resumeId, { bots, groups }),
      backgroundThreadEvents: {},
      loadingOlder: {},
      transcriptGeneration: {},
      modelVariantSessions: {},
    };
    const queued = botQueuedMessages ? applyServerQueues(loaded, botQueuedMessages) : loaded;
    return reconcileQueuedWithMessages(queued, [...queued.bots, ...groups]);
  },

  botAdded(state, { bot }) {
    if (state.deletedBots[bot.id]) return state;
    const bots = [bot, ...state.bots.filter(({ id }) => id !== bot.id)];
    return withMascotMotion({ ...state, bots, selectedId: bot.id, activeView: "chat" }, bot.id, "arrive");
  },

  botPatched(state, { bot: record, isLive = false }) {
    const stored = state.bots.find(({ id }) => id === record.id);
    if (!stored && state.deletedBots[record.id] && !isLive) return state;
    if (!stored) return reconcileQueuedWithMessages({ ...state, bots: [record, ...state.bots] }, [record]);
    const bot = isLive ? record : withStoredProgress(stored, record);
    const welcomed = withArrivalMotion(state, stored, bot);
    const ready = bot.chiefOfStaff ? withOneChief(welcomed, bot.id, bot.section) : welcomed;
    const isThreadGone = !awaitsNewThread(stored) && !bot.tasks.some(({ threadId }) => threadId === stored.threadId);
    if (bot.threadId !== stored.threadId && isThreadGone) {
      return showThread(withoutBufferedEvents(ready, bot.threadId), record);
    }
    return pruneModelVariantSessions(updateBotInState(ready, bot.id, () => mergeRecord(stored, bot)));
  },

  deleteBot(state, { botId }) {
    const bots = state.bots.filter(({ id }) => id !== botId);
    return pruneModelVariantSessions({
      ...state,
      bots,
      routines: state.routines.filter((routine) => routine.botId !== botId),
      routineRuns: withRunsSeen(state.routineRuns, (run) => run.botId === botId),
      webhooks: state.webhooks.filter((webhook) => webhook.botId !== botId),
      selectedId: state.selectedId === botId ? fallbackBotId(bots) : state.selectedId,
      deletingBots: withoutKey(state.deletingBots, botId),
      deletedBots: { ...state.deletedBots, [botId]: true },
    });
  },

  botDeletionPending: (state, { botId, on }) => ({
    ...state,
    deletingBots: on ? { ...state.deletingBots, [botId]: true } : withoutKey(state.deletingBots, botId),
  }),

  markUnread(state, { botId }) {
    const marked = updateBotInState(state, botId, (bot) => withUnread(bot, true));
    const shown = state.bots.find(({ id }) => id === botId && id === state.selectedId);
    return withMascotMotion({ ...marked, markedUnreadId: shown?.threadId ?? state.markedUnreadId }, botId, "surprise");
  },

  threadRead: (state, { botId, threadId }) => updateBotInState(state, botId, (bot) => withUnread(bot, false, threadId)),

  updateBot(state, { botId, patch }) {
    const bot = state.bots.find(({ id }) => id === botId);
    if (!bot) return state;
    const isNewLook = patch.color !== undefined || patch.mascotExpression !== undefined;
    const dressed = isNewLook ? withMascotMotion(state, botId, "customize") : state;
    const ready = patch.chiefOfStaff ? withOneChief(dressed, botId, patch.section ?? bot.section) : dressed;
    const changed = withNewTeam(ready, patch.section?.trim());
    return pruneModelVariantSessions(updateBotInState(changed, botId, () => ({ ...bot, ...botPatchFields(patch) })));
  },

  setModel(state, { botId, threadId, selection: modelSelection, resetApprovalToAsk }) {
    if (threadId) return changeThreadSettings(state, botId, threadId, { modelSelection, resetApprovalToAsk });
    return pruneModelVariantSessions(updateBotInState(state, botId, (bot) => ({ ...bot, modelSelection })));
  },

  botCreationPending: (state, { on }) => ({ ...state, botCreationPending: on }),

  select(state, { id, openingThreadId }) {
    const selected: AppState = {
      ...(id === state.selectedId ? withoutOpeningThread(state, id) : state), // the user chose the shown thread
      selectedId: id,
      activeView: "chat",
      markedUnreadId: null,
      botSettingsSection: id === state.selectedId ? state.botSettingsSection : "overview",
    };
    if (openingThreadId) return updateBotInState(selected, id, (bot) => ({ ...bot, openingThreadId }));
    if (state.isChatCovered) return selected; // the conversation stays unread until the chat is visible
    if (state.groups.some((group) => group.id === id)) {
      const groups = changeItem(
        state.groups,
        (group) => group.id === id,
        (group) => ({ ...group, unread: false }),
      );
      return { ...selected, groups };
    }
    return withMascotMotion(
      updateBotInState(selected, id, (bot) => withUnread(bot, false)),
      id,
      "switch",
    );
  },
} satisfies Changes;

/** Sets the unread flag of one thread. The bot is unread while any of its threads is. */
export function withUnread<Seen extends Bot>(bot: Seen, unread: boolean, threadId: string = bot.threadId): Seen {
  const tasks = changeItem(
    bot.tasks,
    (task) => task.threadId === threadId && (task.unread ?? false) !== unread,
    (task) => ({ ...task, unread }),
  );
  return { ...bot, tasks, unread: unread || tasks.some((task) => task.unread) };
}

/**
 * Merges a backend record into the stored bot. The shown thread stays the same even if the backend's current thread
 * differs, and unchanged values keep their identity.
 */
function mergeRecord(stored: StoredBot, record: Bot): StoredBot {
  const isSameThread = stored.threadId === record.threadId;
  const shownTask = record.tasks.find(({ threadId }) => threadId === stored.threadId);
  const { messages, activeLeafId, hasMore } = stored;
  const merged: StoredBot = {
    ...stored,
    ...record,
    threadId: stored.threadId,
    // Optional fields: when the record omits one, it has been cleared.
    computer: record.computer,
    browserProfile: record.browserProfile,
    section: record.section,
    pinned: record.pinned,
    hidden: record.hidden,
    voice: record.voice,
    avatarCrop: record.avatarCrop,
    ...(isSameThread ? refreshTranscript(stored, record) : { messages, activeLeafId, hasMore }),
    ...(!isSameThread && shownTask && { busy: shownTask.busy, activity: shownTask.activity }),
    ...(awaitsNewThread(stored) && { busy: false, activity: "idle" }),
  };
  return reuseUnchanged(stored, reconcileActivity(merged));
}

function withArrivalMotion(state: AppState, stored: Bot, record: Bot): AppState {
  if (record.unread && !stored.unread) return withMascotMotion(state, record.id, "surprise");
  if (record.busy === stored.busy) return state;
  if (record.busy) return withMascotMotion(state, record.id, "working");
  return withMascotMotion(state, record.id, record.activity === "waiting-on-you" ? "alert" : "celebrate");
}

/** Appends a team that a move has created, because the backend lists new teams last too. */
function withNewTeam(state: AppState, team: string | undefined): AppState {
  return team && !state.sections.includes(team) ? { ...state, sections: [...state.sections, team] } : state;
}

/** A team has only one lead, so demote every other bot in the new lead's team. */
function withOneChief(state: AppState, chiefId: string, section: string | undefined): AppState {
  const team = teamOf(section);
  const bots = state.bots.map((bot) =>
    bot.id !== chiefId && bot.chiefOfStaff && teamOf(bot.section) === team ? { ...bot, chiefOfStaff: false } : bot,
  );
  return { ...state, bots };
}

/** Keeps the current selection, else restores the last one. An archived bot can stay selected but is not restored. */
function selectionAfterLoad(
  selectedId: string,
  resumeId: string | undefined,
  { bots, groups }: { readonly bots: readonly Bot[]; readonly groups: readonly { readonly id: string }[] },
): string {
  const visible = bots.filter(({ hidden }) => !hidden);
  if ([...bots, ...groups].some(({ id }) => id === selectedId)) return selectedId;
  const resumed = [...visible, ...groups].find(({ id }) => id === resumeId);
  return resumed?.id ?? fallbackBotId(bots);
}
