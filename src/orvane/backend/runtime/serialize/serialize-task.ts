import type { ModelSelection } from "@/lib/records/model-selection";
import type { Activity, Task } from "@/lib/records/task";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { type CloudSession, timeOf } from "../bots/platform-records";
import { readBotPrefs } from "../preferences/bot-preferences";
import { getLiveRecord, lastRuntimeModelId } from "../threads/live-threads";
import { unprefixedModelId } from "../wording/model-names";
import { sessionOwnership } from "./session-ownership";

/** The one engine of this app's bots. */
export const ENGINE_ID = "orvane";

/** A thread as the interface gets it. */
export function serializeTask(bot: BotRecord, session: CloudSession): Task {
  const threadId = session.session_id;
  const preferences = readBotPrefs(botIdOf(bot));
  const pin = preferences.threadPins?.[threadId];
  const execution = preferences.threadExecution?.[threadId];
  const createdAt = timeOf(session.created_at) ?? Date.now();
  return {
    threadId,
    title: session.custom_name || session.name || "New thread",
    createdAt,
    updatedAt: timeOf(session.updated_at) ?? createdAt,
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
    ...sessionOwnership(session),
  };
}

/** An open request counts for more than the turn that it holds up. */
export function activityOf(bot: BotRecord, threadId: string): Activity {
  if (bot.waiting.has(threadId)) return "waiting-on-you";
  return bot.busy.has(threadId) ? "working" : "idle";
}

/** The person's choice for the thread, else what the runtime last answered with. */
function modelSelectionOf(bot: BotRecord, threadId: string): ModelSelection | undefined {
  const chosen = readBotPrefs(botIdOf(bot)).threadModels?.[threadId];
  if (chosen) return { instanceId: ENGINE_ID, ...chosen };
  const reported = lastRuntimeModelId(threadId);
  return reported ? { instanceId: ENGINE_ID, model: unprefixedModelId(reported) } : undefined;
}
