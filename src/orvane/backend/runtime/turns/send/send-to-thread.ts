import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { statusOf } from "@shared/errors/status";
import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { CONFETTI_INSTRUCTION } from "@/lib/conversation/confetti";
import type { TextMessage } from "@/lib/records/message";
import { turnErrorText, WARNING_SIGN } from "@/lib/turn-errors/turn-error-text";
import { abortable } from "@/orvane/sdk/abortable";
import { flushClientState } from "../../../sync/page-sync";
import { saveBootCache } from "../../bots/boot-cache";
import { type BotRecord, findSession } from "../../bots/bot-record";
import { isRoomSeat } from "../../bots/registry";
import { touchThreadSession } from "../../bots/thread-sessions";
import { pollThreadTitle } from "../../bots/title-poll";
import { forgetComputerNotes } from "../../this-pc/noted-threads";
import { type LiveThread, liveRecordFor } from "../../threads/live-threads";
import { numberOfRow, rowId } from "../../threads/row-ids";
import { restoreUnsentUploads } from "../../uploads/unsent-uploads";
import { readComputerStatus } from "../computer/wake-computer";
import { syncLiveHistory } from "../history-sync";
import { inferTurnState, lastLiveActivityAt } from "../infer-turn-state";
import { openLiveThread } from "../live-stream";
import { notifyFailure } from "../notify";
import { markOwnTurn } from "../own-turns";
import { addRow, emitThreadMessages } from "../publish";
import { abortAgent, takeStoppedByUser } from "../stopping";
import { beginTurn, endTurn } from "../turn";
import { clearUnavailableModel } from "../turn-failure";
import { uploadMessageAttachments } from "./attachments";
import { notSentRow } from "./explain-unsent";
import { mediaDescriptionsBlock } from "./media-descriptions";
import { broadcastDelivery } from "./other-tabs";
import { preparePlaceNote } from "./place-note";
import { checkBeforePrompt, checkBeforeWake } from "./pre-send-checks";
import {
  checkMessageArrived,
  connectToAgent,
  isPending,
  type MessageContent,
  promptWithWakeRetry,
  rejectionText,
} from "./prompt";
import { replyNote } from "./reply-note";
import { isMessageInFlight, type SendTracker, trackThreadSend } from "./send-trackers";
import { UnsentMessage } from "./unsent-message";

/** Threads whose agent has received the confetti instruction since this page loaded. */
const instructed = new Set<string>();

/**
 * Sends a user message to the agent in the background. If delivery fails, the message stays in the thread with the
 * error below it and the turn ends.
 */
export function sendToThread(
  bot: BotRecord,
  threadId: string,
  { id, text }: TextMessage,
  tracker = trackThreadSend(threadId, id),
): void {
  const { live, send } = startSend(bot, threadId, tracker);
  send.endWith(deliverMessage(live, text, send).catch((error) => failSend(live, send, error)));
}

/** Like `sendToThread`, but resolves once the agent has the message, and throws if it was not delivered. */
export async function deliverToThread(bot: BotRecord, threadId: string, { id, text }: TextMessage): Promise<void> {
  const { live, send } = startSend(bot, threadId, trackThreadSend(threadId, id));
  try {
    await deliverMessage(live, text, send);
  } catch (error) {
    abandonSend(live, send);
    if (!send.signal.aborted) endTurnUnlessWorking(live);
    void saveBootCache();
    throw error;
  }
}

function startSend(bot: BotRecord, threadId: string, send: SendTracker): { live: LiveThread; send: SendTracker } {
  const live = liveRecordFor(bot, threadId);
  takeStoppedByUser(threadId); // clear the flag of an earlier stop
  touchThreadSession(bot, threadId);
  beginTurn(live);
  markOwnTurn(live);
  return { live, send };
}

/** Resumes a send from an earlier page load, checking first whether the agent already received the message. */
export function resumeSend(live: LiveThread, { id, text }: TextMessage): void {
  const send = trackThreadSend(live.threadId, id);
  markOwnTurn(live);
  deliverIfMissing(live, text, send).catch((error) => failSend(live, send, error));
}

async function deliverIfMissing(live: LiveThread, text: string, send: SendTracker): Promise<void> {
  const { bot, threadId } = live;
  const status = await abortable(readComputerStatus(bot, threadId), send.signal);
  if (status !== "running") beginTurn(live); // a stopped computer cannot have received the message
  await abortable(connectToAgent(live, send), send.signal).catch(async (error) => {
    if (!send.signal.aborted || status !== "running") throw error;
    await openLiveThread(bot, threadId); // the agent may be working on the message, and must get the user's Stop
  });
  if (await checkMessageArrived(live, send)) {
    send.markDelivered();
    if (send.signal.aborted) await abortAgent(live);
    await syncLiveHistory(live); // the turn may already be over
    return;
  }
  send.signal.throwIfAborted();
  beginTurn(live);
  await deliverMessage(live, text, send, true);
}

async function deliverMessage(live: LiveThread, text: string, send: SendTracker, isResumed = false): Promise<void> {
  const { bot, threadId } = live;
  const message = await abortable(prepareMessage(live, text, send, !isResumed), send.signal);
  // A resumed message may have arrived before. After a long time offline, this is known only once the thread is
  // connected again.
  if (!isResumed || isPending(live, send)) await promptWithWakeRetry(live, message, send);
  instructed.add(threadId);
  send.markDelivered();
  console.info(`[orvane bots] sent to ${threadId}: ok${attachmentCountText(text)}`);
  // The user pressed Stop while the prompt was in flight, so the abort may have arrived before it.
  if (send.signal.aborted) await abortAgent(live);
  pollThreadTitle(bot, threadId);
  broadcastDelivery(bot, threadId);
}

function attachmentCountText(text: string): string {
  const { images, files } = extractAttachmentTags(text);
  const count = images.length + files.length;
  return count === 0 ? "" : ` (${count} ${count === 1 ? "attachment" : "attachments"})`;
}

/**
 * Wakes the computer, uploads the attachments and builds the prompt. Resolves once earlier sends in the thread have
 * settled, and rejects if one of them could not reach the agent.
 */
async function prepareMessage(
  live: LiveThread,
  text: string,
  send: SendTracker,
  isNew: boolean,
): Promise<MessageContent> {
  await restoreUnsentUploads(text);
  const describing = mediaDescriptionsBlock(text).catch(ignored("the agent can read the files instead"));
  const shared = flushClientState(); // other devices resolve this thread's approvals too, so they need current settings
  const place = await preparePlaceNote(live, text, send);
  checkBeforeWake(live);
  await connectToAgent(live, send, { isNew });
  send.signal.throwIfAborted();
  await checkBeforePrompt(live);
  const images = await uploadMessageAttachments(live, text);
  const [earlierErrors] = await Promise.all([send.earlierSends, shared]);
  const unreachable = earlierErrors.find(Boolean);
  if (unreachable) throw unreachable;
  const celebrates = !instructed.has(live.threadId) && !isRoomSeat(live.threadId); // a room shows no confetti
  const notes = [place, replyNote(live, send.rowId), celebrates ? CONFETTI_INSTRUCTION : undefined, await describing];
  return { text, note: notes.filter(Boolean).join("\n\n"), images };
}

async function failSend(live: LiveThread, send: SendTracker, error: unknown): Promise<void> {
  const isStopped = send.signal.aborted;
  const unreachable = isStopped || error instanceof UnsentMessage ? undefined : error;
  abandonSend(live, send, isStopped ? notSentRow(live.threadId, send.rowId) : undefined, unreachable);
  if (isStopped) {
    const isWaking = findSession(live.bot, live.threadId)?.status !== "running";
    const moment = isWaking ? "while the computer was waking" : "before the prompt went out";
    console.info(`[orvane bots] send to ${live.threadId} dropped: stopped ${moment}`);
    emitThreadMessages(live); // the code that cancelled the send ends the turn
  } else {
    showSendError(live, send, error);
    endTurnUnlessWorking(live);
  }
  await saveBootCache(); // Otherwise the message would be resent after a reload.
}

function abandonSend(live: LiveThread, send: SendTracker, reason?: TextMessage, unreachable?: unknown): void {
  send.giveUp(unreachable);
  forgetComputerNotes(live.threadId); // the agent may not have received the note
  live.conversation.releasePendingUser(send.rowId, reason);
}

/** Ends the turn of a failed send, unless an earlier turn is still running. */
function endTurnUnlessWorking(live: LiveThread): void {
  const { messages } = live.conversation;
  // If an edit has removed the end of a turn, that turn looks unfinished.
  const hasEnded = lastLiveActivityAt(messages) <= live.idleAt;
  if (isMessageInFlight(live) || (inferTurnState(messages) === "working" && !hasEnded)) return;
  endTurn(live, { ok: false });
}

function showSendError(live: LiveThread, send: SendTracker, error: unknown): void {
  const { threadId } = live;
  const reason = rejectionText(reasonOf(error), statusOf(error));
  const blockedBy = error instanceof UnsentMessage ? error.blockedBy : undefined;
  if (!(error instanceof UnsentMessage)) console.warn(`[orvane bots] send failed for ${threadId}: ${reason}`);
  else if (blockedBy === "agent") console.info(`[orvane bots] sent to ${threadId}: ${reason}`);
  else console.info(`[orvane bots] send to ${threadId} held: ${error.logText}`);
  const at = Date.now();
  const errorText = (text: string) => turnErrorText(text, `send to ${threadId}`);
  // The id contains the message's number, because several messages can fail in the same millisecond.
  const addErrorRow = (suffix: string, text: string) => {
    const id = rowId(threadId, numberOfRow(send.rowId) ?? at, suffix);
    addRow(live, { id, role: "bot", kind: "text", text, at, turnTerminal: true });
    notifyFailure(live, text); // the user may have left while the computer was waking
  };
  if (!blockedBy) addErrorRow("error", errorText(`Could not reach this bot's computer: ${reason}`));
  else if (blockedBy !== "agent") addErrorRow(`${blockedBy}-held`, `${WARNING_SIGN} ${reason}`);
  else {
    addErrorRow("error", errorText(reason));
    clearUnavailableModel(live, reason);
  }
}
