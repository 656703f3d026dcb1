import { groupResponders } from "@shared/rooms/responders";
import { shownApprovals } from "@/lib/approvals/approval-request";
import { botDraftId, type ChannelMode, groupDraftId } from "@/lib/drafts/draft";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { ComputerExecution } from "@/lib/records/computer";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { Group } from "@/lib/records/group";
import type { ChatMessage } from "@/lib/records/message";
import { goalResponder, groupComposerHint } from "@/lib/rooms/group-responders";
import { taskView } from "@/lib/threads/task-view";

/** Who receives the message: one bot, or the bots of a room. */
export type Recipient =
  | { readonly kind: "bot"; readonly bot: Bot }
  | { readonly kind: "group"; readonly group: Group; readonly members: readonly Bot[]; readonly isLocked: boolean };

/** Everything the composer needs to know about the open thread, derived from the store's current state. */
export interface Conversation {
  readonly recipient: Recipient;
  readonly threadId: string;
  readonly draftId: string;
  /** The name of the bot or the room. */
  readonly name: string;
  /** The messages of all branches, not only the active one. */
  readonly messages: readonly ChatMessage[];
  readonly approvals: ReturnType<typeof shownApprovals>;
  /** Set when the thread runs on one of the user's computers instead of its cloud computer. */
  readonly execution?: ComputerExecution;
  /** Whether the thread is that of a room, whose other members can ask the bot about all that is written here. */
  readonly isForRoom?: boolean;
  /** The name of the bot that is working or requesting approval. */
  readonly workerName: string;
  /**
   * What a sent message does: start a turn ("starts"), join the running turn ("steers") or queue behind it ("waits").
   */
  readonly sending: "starts" | "steers" | "waits";
  readonly isLocked: boolean;
}

export function conversationOf(recipient: Recipient, engines: readonly EngineInstance[]): Conversation {
  if (recipient.kind === "bot") {
    const bot = taskView(recipient.bot);
    const { threadId, name } = bot;
    const sending = bot.busy ? (engineOf(bot, engines)?.capabilities.queueing ? "steers" : "waits") : "starts";
    const task = bot.tasks.find((candidate) => candidate.threadId === threadId);
    return {
      recipient,
      threadId,
      draftId: botDraftId(bot.id, threadId),
      name,
      messages: bot.messages,
      approvals: shownApprovals(bot),
      execution: task?.execution,
      isForRoom: task?.isForRoom,
      workerName: name,
      sending,
      isLocked: false,
    };
  }
  const { group, members, isLocked } = recipient;
  const { id, threadId, name, messages = [], activeLeafId = null } = group;
  const approvals = shownApprovals({ messages, activeLeafId });
  const asking = approvals[0]?.from?.botId ?? group.busyBotId;
  const worker = members.find((member) => member.id === asking);
  return {
    recipient,
    threadId,
    draftId: groupDraftId(id, threadId),
    name,
    messages,
    approvals,
    workerName: worker?.name ?? translate(group.working ? "composer.busy.team" : "composer.busy.aBot"),
    sending: group.working || group.busyBotId ? "waits" : "starts",
    isLocked,
  };
}

/**
 * Returns why images cannot be sent with this text: nobody would respond, or one of the bots that would respond does
 * not support images. Returns undefined if they can be sent.
 */
export function imagesError(
  { recipient }: Conversation,
  engines: readonly EngineInstance[],
  { text, channelMode }: { readonly text: string; readonly channelMode: ChannelMode },
): string | undefined {
  // At start-up the bots load before the engines. Allow images until the engines are known.
  const supportsImages = (bot: Bot) => engines.length === 0 || engineOf(bot, engines)?.capabilities.images === true;
  const errorOf = (responders: readonly Bot[]) =>
    responders.every(supportsImages) ? undefined : translate("composer.error.noImages");
  if (recipient.kind === "bot") return errorOf([taskView(recipient.bot)]);
  const { group, members } = recipient;
  const goalTaker = channelMode === "goal" ? goalResponder(text, members, group) : undefined;
  const responders =
    channelMode === "goal" ? [goalTaker].filter((bot) => !!bot) : groupResponders(text, members, group);
  return responders.length > 0 ? errorOf(responders) : translate("composer.error.noResponder");
}

export interface PlaceholderInputs {
  readonly isUploading: boolean;
  /** The thread works on this computer, but has no folder there yet. */
  readonly needsFolder: boolean;
  readonly hasQueue: boolean;
  readonly channelMode: ChannelMode;
  readonly dictation: "idle" | "listening" | "transcribing";
  /**
   * Set on the phone: its placeholder has no room to say what happens to a message sent while the bot works. The send
   * button says so instead.
   */
  readonly isShort: boolean;
}

/** The input's placeholder: it names the recipient, or says why input is disabled. */
export function placeholderOf(
  conversation: Conversation,
  { isUploading, needsFolder, hasQueue, channelMode, dictation, isShort }: PlaceholderInputs,
): string {
  const { recipient, name, workerName, sending, isLocked, approvals, isForRoom } = conversation;
  if (isLocked) return translate("composer.placeholder.locked");
  if (needsFolder) return translate("composer.placeholder.chooseFolder");
  if (approvals.length > 0) return translate("composer.placeholder.approval");
  if (isUploading) return translate("composer.placeholder.attaching");
  if (dictation === "listening") return translate("composer.placeholder.listening");
  if (dictation === "transcribing") return translate("composer.dictation.transcribing");
  if (isForRoom) return translate("composer.placeholder.group", { name, hint: translate("rooms.threadHint") });
  if (isShort && sending !== "starts") return translate("composer.placeholder.bot", { name });
  if (sending === "steers") {
    return translate(hasQueue ? "composer.placeholder.steerQueued" : "composer.placeholder.steer", { name });
  }
  if (recipient.kind === "bot") {
    if (sending === "waits") return translate("composer.placeholder.queue", { name });
    return translate("composer.placeholder.bot", { name });
  }
  if (sending === "waits") return translate("composer.placeholder.queueGroup", { name: workerName });
  if (channelMode === "goal") return translate("composer.placeholder.goal", { name });
  return translate("composer.placeholder.group", { name, hint: groupComposerHint(recipient.group, recipient.members) });
}

export function engineOf({ modelSelection }: Bot, engines: readonly EngineInstance[]): EngineInstance | undefined {
  return engines.find(({ instanceId }) => instanceId === modelSelection.instanceId);
}
