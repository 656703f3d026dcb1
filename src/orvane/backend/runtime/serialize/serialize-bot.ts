import type { Bot } from "@/lib/records/bot";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { getDefaultModel } from "../bots/default-model";
import { timeOf } from "../bots/platform-records";
import { isRoomSeat } from "../bots/registry";
import { readBotPrefs } from "../preferences/bot-preferences";
import { unprefixedModelId } from "../wording/model-names";
import { derivedBody, derivedColor } from "./derived-look";
import { derivedTitle } from "./derived-title";
import { activityOf, ENGINE_ID, serializeTask } from "./serialize-task";
import { shownRows } from "./shown-rows";

/** A bot as the interface gets it, with the rows of its current thread. */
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
    description: preferences.description ?? agent?.description ?? "",
    color: preferences.color ?? derivedColor(bot),
    mascotExpression: preferences.mascotExpression ?? null,
    mascotBody: preferences.mascotBody ?? derivedBody(bot),
    mascotStyle: preferences.mascotStyle === "plush" ? "plush" : null,
    mascotProp: preferences.mascotProp ?? null,
    avatarUrl: preferences.avatarUrl ?? null,
    modelSelection: { instanceId: ENGINE_ID, model: unprefixedModelId(agent?.model ?? getDefaultModel() ?? "") },
    computer: "cloud",
    cloudBackend: "box",
    composio: true,
    browser: true,
    approvalMode: preferences.approvalMode ?? "ask",
    autoApprove: preferences.autoApprove ?? false,
    alwaysAllow: preferences.alwaysAllow ?? [],
    approvalRules: preferences.approvalRules ?? {},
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
    createdAt: timeOf(project.created_at) ?? Date.now(),
    messages,
    activeLeafId: messages.at(-1)?.id ?? null,
    hasMore: false,
  };
}
