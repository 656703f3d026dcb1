import { shownApprovals } from "@/lib/approvals/approval-request";
import { botDraftId, type ChannelMode, groupDraftId } from "@/lib/drafts/draft";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { ComputerExecution } from "@/lib/records/computer";
import type { Group } from "@/lib/records/group";
import type { EngineInstance } from "@/lib/records/instance";
import type { ChatMessage } from "@/lib/records/message";
import { goalResponder, groupComposerHint, groupResponders } from "@/lib/rooms/who-answers";
import { taskView } from "@/lib/threads/task-view";

/** Whom the person writes to: a bot in one of its threads, or the bots of a room. */
export type Reader =
  | { readonly kind: "bot"; readonly bot: Bot }
  | { readonly kind: "group"; readonly group: Group; readonly members: readonly Bot[]; readonly isLocked: boolean };

/** What writing to somebody depends on, read from the records of the moment. */
export interface Conversation {
  readonly reader: Reader;
  readonly threadId: string;
  readonly draftId: string;
  /** The bot's name, or the room's. */
  readonly name: string;
  /** Of all branches. */
  readonly messages: readonly ChatMessage[];
  readonly approvals: ReturnType<typeof shownApprovals>;
  /** The computer of the person on which the thread works; missing for its own. */
  readonly execution?: ComputerExecution;
  /** Who works, or asks for permission. */
  readonly workerName: string;
  /** While somebody works, a message is taken into the turn ("steers") or waits for its end ("waits"). */
  readonly sending: "answers" | "steers" | "waits";
  readonly isLocked: boolean;
}

export function conversationOf(reader: Reader, engines: readonly EngineInstance[]): Conversation {
  if (reader.kind === "bot") {
    const bot = taskView(reader.bot);
    const { threadId, name } = bot;
    const sending = bot.busy ? (engineOf(bot, engines)?.capabilities.queueing ? "steers" : "waits") : "answers";
    return {
      reader,
      threadId,
      draftId: botDraftId(bot.id, threadId),
      name,
      messages: bot.messages,
      approvals: shownApprovals(bot),
      execution: bot.tasks.find((task) => task.threadId === threadId)?.execution,
      workerName: name,
      sending,
      isLocked: false,
    };
  }
  const { group, members, isLocked } = reader;
  const { id, threadId, name, messages = [], activeLeafId = null } = group;
  const approvals = shownApprovals({ messages, activeLeafId });
  const asking = approvals[0]?.from?.botId ?? group.busyBotId;
  const worker = members.find((member) => member.id === asking);
  return {
    reader,
    threadId,
    draftId: groupDraftId(id, threadId),
    name,
    messages,
    approvals,
    workerName: worker?.name ?? translate(group.working ? "composer.busy.team" : "composer.busy.aBot"),
    sending: group.working || group.busyBotId ? "waits" : "answers",
    isLocked,
  };
}

/** Whether everybody who will answer can see pictures. */
export function takesImages(
  { reader }: Conversation,
  engines: readonly EngineInstance[],
  { text, channelMode }: { readonly text: string; readonly channelMode: ChannelMode },
): boolean {
  // Right after the start, the bots are known before their engines: nothing is refused on a guess.
  const seesImages = (bot: Bot) => engines.length === 0 || engineOf(bot, engines)?.capabilities.images === true;
  if (reader.kind === "bot") return seesImages(taskView(reader.bot));
  const { group, members } = reader;
  const goalTaker = channelMode === "goal" ? goalResponder(text, members, group) : undefined;
  const responders =
    channelMode === "goal" ? [goalTaker].filter((bot) => !!bot) : groupResponders(text, members, group);
  return responders.length > 0 && responders.every(seesImages);
}

export interface PlaceholderFacts {
  readonly isUploading: boolean;
  readonly hasQueue: boolean;
  readonly channelMode: ChannelMode;
}

/** What the empty box says: who will read, or why nobody can be written to. */
export function placeholderOf(conversation: Conversation, { isUploading, hasQueue, channelMode }: PlaceholderFacts) {
  const { reader, name, workerName, sending, isLocked, approvals } = conversation;
  if (isLocked) return translate("composer.placeholder.locked");
  if (approvals.length > 0) return translate("composer.placeholder.approval");
  if (isUploading) return translate("composer.placeholder.attaching");
  if (sending === "steers") {
    return translate(hasQueue ? "composer.placeholder.steerQueued" : "composer.placeholder.steer", { name });
  }
  if (reader.kind === "bot") {
    return translate(sending === "waits" ? "composer.placeholder.queue" : "composer.placeholder.bot", { name });
  }
  if (sending === "waits") return translate("composer.placeholder.queueGroup", { name: workerName });
  if (channelMode === "goal") return translate("composer.placeholder.goal", { name });
  return translate("composer.placeholder.group", { name, hint: groupComposerHint(reader.group, reader.members) });
}

export function engineOf({ modelSelection }: Bot, engines: readonly EngineInstance[]): EngineInstance | undefined {
  return engines.find(({ instanceId }) => instanceId === modelSelection.instanceId);
}
