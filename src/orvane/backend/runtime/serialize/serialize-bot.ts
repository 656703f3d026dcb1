import { effectiveApprovalMode } from "@/lib/approvals/approval-mode";
import { PLATFORM_ENGINE } from "@/lib/engines/platform-engine";
import { unprefixedModelId } from "@/lib/models/model-id";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { getDefaultModel } from "../bots/default-model";
import { firstValidTime } from "../bots/platform-records";
import { isRoomSeat } from "../bots/registry";
import { readBotPrefs } from "../preferences/bot-preferences";
import { userApprovalRules } from "../preferences/thread-preferences";
import { mayHaveOlderMessages } from "../threads/live-threads";
import { lookOf } from "./derived-look";
import { derivedTitle } from "./derived-title";
import { activityOf, serializeTask } from "./serialize-task";

/** Converts a bot record to the `Bot` that the UI receives, including the rows of its active thread. */
export function serializeBot(bot: BotRecord): Bot {
  const { activeThreadId, agent, project } = bot;
  const preferences = readBotPrefs(botIdOf(bot));
  const tasks = bot.sessions
    .filter(({ session_id: id }) => !isRoomSeat(id))
    .map((session) => serializeTask(bot, session));
  const messages = activeThreadId ? shownRows(bot, activeThreadId) : [];
  return {
    id: botIdOf(bot),
    threadId: activeThreadId ?? "",
    tasks,
    projects: preferences.folders ?? [],
    name: project.name,
    title: preferences.title ?? derivedTitle(bot),
    ownTitle: preferences.title,
    description: preferences.description ?? agent?.description ?? "",
    ...lookOf(bot),
    mascotExpression: preferences.mascotExpression ?? null,
    mascotStyle: preferences.mascotStyle === "plush" ? "plush" : null,
    mascotProp: preferences.mascotProp ?? null,
    avatarUrl: preferences.avatarUrl ?? null,
    modelSelection: { instanceId: PLATFORM_ENGINE, model: unprefixedModelId(agent?.model ?? getDefaultModel() ?? "") },
    computer: "cloud",
    cloudBackend: "box",
    composio: true,
    browser: true,
    approvalMode: effectiveApprovalMode(preferences),
    autoApprove: preferences.autoApprove ?? false,
    alwaysAllow: preferences.alwaysAllow ?? [],
    approvalRules: userApprovalRules(bot),
    notifications: preferences.notifications ?? true,
    speakReplies: preferences.speakReplies ?? false,
    keepGoing: preferences.keepGoing ?? false,
    soul: agent?.prompt,
    avatarCrop: preferences.avatarCrop,
    voice: preferences.voice,
    pinned: preferences.pinned,
    hidden: preferences.hidden,
    section: preferences.section,
    unread: tasks.some((task) => task.unread),
    busy: activeThreadId !== null && bot.busy.has(activeThreadId),
    activity: activeThreadId ? activityOf(bot, activeThreadId) : "idle",
    createdAt: firstValidTime(project.created_at) ?? Date.now(),
    messages,
    activeLeafId: messages.at(-1)?.id ?? null,
    hasMore: activeThreadId !== null && mayHaveOlderMessages(bot, activeThreadId),
  };
}

/** The rows to send with the bot. If the history failed to load, an error row is put first. */
function shownRows(bot: BotRecord, threadId: string): readonly ChatMessage[] {
  const rows = bot.messages.get(threadId) ?? [];
  const reason = bot.unreadable.get(threadId);
  if (reason === undefined || rows.some(({ turnId }) => turnId !== undefined)) return rows;
  const id = `unreadable:${threadId}`;
  const text = `⚠ This thread could not be read just now: ${reason.replace(/\.$/, "")}. Open it again to see its messages.`;
  const at = rows[0]?.at ?? firstValidTime(findSession(bot, threadId)?.updated_at) ?? 0;
  const writtenSince = rows.map((row) => (row.parentId ? row : { ...row, parentId: id }));
  return [{ id, role: "bot", kind: "text", text, at, turnTerminal: true }, ...writtenSince];
}
