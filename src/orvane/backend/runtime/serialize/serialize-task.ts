import { PLATFORM_ENGINE } from "@/lib/engines/platform-engine";
import { unprefixedModelId } from "@/lib/models/model-id";
import type { ModelSelection } from "@/lib/records/model-selection";
import type { Activity, Task } from "@/lib/records/task";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { type CloudSession, firstValidTime, isAutomated } from "../bots/platform-records";
import { isForRoom } from "../bots/registry";
import { readBotPrefs } from "../preferences/bot-preferences";
import { getLiveRecord, lastRuntimeModelId } from "../threads/live-threads";

/** Replaces a missing creation time. It is constant, because the UI reloads an open thread if `updatedAt` changes. */
const LOADED_AT = Date.now();

/** Converts a session to the `Task` (thread) that the UI receives. */
export function serializeTask(bot: BotRecord, session: CloudSession): Task {
  const threadId = session.session_id;
  const preferences = readBotPrefs(botIdOf(bot));
  const pin = preferences.threadPins?.[threadId];
  const execution = preferences.threadExecution?.[threadId];
  const createdAt = firstValidTime(session.created_at) ?? LOADED_AT;
  return {
    threadId,
    title: session.custom_name || session.name || "",
    createdAt,
    updatedAt: firstValidTime(session.updated_at) ?? createdAt,
    busy: bot.busy.has(threadId),
    activity: activityOf(bot, threadId),
    surface: "cloud",
    unread: preferences.threadUnread?.[threadId],
    archivedAt: preferences.threadArchived?.[threadId],
    pinnedMessageId: pin && (getLiveRecord(threadId)?.conversation.shownId(pin) ?? pin),
    projectId: preferences.threadFolders?.[threadId],
    modelSelection: modelSelectionOf(bot, threadId),
    computerStatus: session.status,
    usage: bot.usage.get(threadId),
    ...preferences.threadApprovals?.[threadId],
    ...(execution?.target === "computer" && { execution, cwd: execution.workingDirectory ?? null }),
    ...(isForRoom(session) && { isForRoom: true }),
    ...sessionOwnership(session),
  };
}

/** The thread's activity. Waiting for the user takes precedence over working. */
export function activityOf(bot: BotRecord, threadId: string): Activity {
  if (bot.waiting.has(threadId)) return "waiting-on-you";
  return bot.busy.has(threadId) ? "working" : "idle";
}

/** The model that the user chose for the thread, else the one that the runtime last used. */
function modelSelectionOf(bot: BotRecord, threadId: string): ModelSelection | undefined {
  const chosen = readBotPrefs(botIdOf(bot)).threadModels?.[threadId];
  if (chosen) return { instanceId: PLATFORM_ENGINE, ...chosen };
  const reported = lastRuntimeModelId(threadId);
  return reported ? { instanceId: PLATFORM_ENGINE, model: unprefixedModelId(reported) } : undefined;
}

/** Marks a thread as automated or as shared by another user. Empty for the user's own threads. */
function sessionOwnership(session: CloudSession): Pick<Task, "ownership" | "automatedBy" | "sharedBy"> {
  const { metadata, created_by, owner_name, owner_email } = session;
  if (isAutomated(session)) {
    const slug = metadata?.trigger_slug;
    return { ownership: "automated", ...(typeof slug === "string" && slug && { automatedBy: slug }) };
  }
  if (session.is_owner !== false || !(created_by || owner_name || owner_email)) return {};
  const owner = owner_name || owner_email;
  return { ownership: "shared", ...(owner && { sharedBy: owner }) };
}
