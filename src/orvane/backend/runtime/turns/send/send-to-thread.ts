import { reasonOf } from "@shared/problems/reason";
import { CONFETTI_INSTRUCTION } from "@/lib/conversation/confetti";
import type { TextMessage } from "@/lib/records/message";
import { turnErrorText, WARNING_SIGN } from "@/lib/turn-errors/turn-error-text";
import { untilStopped } from "@/orvane/sdk/until-stopped";
import { shareClientState } from "../../../sync/page-sync";
import { saveBootCache } from "../../bots/boot-cache";
import type { BotRecord } from "../../bots/bot-record";
import { touchThreadSession } from "../../bots/thread-sessions";
import { pollThreadTitle } from "../../bots/title-poll";
import { type LiveThread, liveRecordFor } from "../../threads/live-threads";
import { numberOfRow, rowId } from "../../threads/row-ids";
import { restoreUnsentUploads } from "../../uploads/unsent-uploads";
import { readComputerStatus, wakeThreadComputer } from "../computer/wake-computer";
import { syncLiveHistory } from "../history-sync";
import { openLiveThread } from "../live-stream";
import { noteOwnTurn } from "../own-turns";
import { addRow, publishThread } from "../publish";
import { abortAgent, takeStoppedByUser } from "../stopping";
import { beginTurn, endTurn } from "../turn";
import { goBackToBotsModel } from "../turn-failure";
import { turnSignOf } from "../turn-signs";
import { uploadMessageAttachments } from "./attachments";
import { holdBeforePrompt, holdBeforeWake } from "./holds";
import { mediaDescriptionsBlock } from "./media-descriptions";
import { tellOfDelivery } from "./other-pages";
import { deliverPrompt, hasArrived, type MessageContent } from "./prompt";
import { isMessageUnderWay, type SendTracker, trackThreadSend } from "./send-trackers";
import { UnsentMessage } from "./unsent-message";

/** Threads whose agents have been told of the confetti in this page. */
const instructed = new Set<string>();

/**
 * Takes a message that the person has written to the thread's agent. Answers at once: what becomes of it shows in the
 * thread. A message that could not be delivered stays there with the reason below it, and the bot is free again.
 */
export function sendToThread(bot: BotRecord, threadId: string, { id, text }: TextMessage): void {
  const live = liveRecordFor(bot, threadId);
  const send = trackThreadSend(threadId, id);
  takeStoppedByUser(threadId); // what was stopped is over
  touchThreadSession(bot, threadId);
  beginTurn(live);
  noteOwnTurn(live);
  deliver(live, text, send).catch((problem) => giveUp(live, send, problem));
}

/** Goes on with a message that an earlier page was sending when it was closed. The agent may have it by now. */
export function resumeSend(live: LiveThread, { id, text }: TextMessage): void {
  const send = trackThreadSend(live.threadId, id);
  noteOwnTurn(live);
  deliverIfMissing(live, text, send).catch((problem) => giveUp(live, send, problem));
}

async function deliverIfMissing(live: LiveThread, text: string, send: SendTracker): Promise<void> {
  const { bot, threadId } = live;
  const status = await untilStopped(readComputerStatus(bot, threadId), send.signal);
  if (status !== "running") beginTurn(live); // nobody can have got it
  await untilStopped(reachAgent(live), send.signal);
  if (await hasArrived(live, send)) {
    send.deliver();
    await syncLiveHistory(live); // the turn may be over
    return;
  }
  send.signal.throwIfAborted();
  beginTurn(live);
  await deliver(live, text, send);
}

async function deliver(live: LiveThread, text: string, send: SendTracker): Promise<void> {
  const { bot, threadId } = live;
  await deliverPrompt(live, await untilStopped(prepare(live, text, send), send.signal), send);
  instructed.add(threadId);
  send.deliver();
  console.info(`[orvane bots] sent to ${threadId}: ok`);
  // The stop came just before the message that it was meant for.
  if (send.signal.aborted) await abortAgent(live);
  pollThreadTitle(bot, threadId);
  tellOfDelivery(bot, threadId);
}

/** Brings up the computer and puts there what the message needs. Answers when it is this message's turn to go out. */
async function prepare(live: LiveThread, text: string, send: SendTracker): Promise<MessageContent> {
  await restoreUnsentUploads(text);
  const describing = mediaDescriptionsBlock(text).catch(() => undefined);
  const shared = shareClientState(); // other devices that follow the thread settle its requests too
  holdBeforeWake(live);
  await reachAgent(live);
  send.signal.throwIfAborted();
  await holdBeforePrompt(live);
  const images = await uploadMessageAttachments(live, text);
  await Promise.all([shared, send.inTurn]);
  const notes = [instructed.has(live.threadId) ? undefined : CONFETTI_INSTRUCTION, await describing];
  return { text, note: notes.filter(Boolean).join("\n\n"), images };
}

async function reachAgent({ bot, threadId }: LiveThread): Promise<void> {
  await wakeThreadComputer(bot, threadId);
  await openLiveThread(bot, threadId);
}

function giveUp(live: LiveThread, send: SendTracker, problem: unknown): void {
  send.giveUp();
  live.conversation.releaseSent(send.rowId);
  if (send.signal.aborted) {
    publishThread(live); // whoever stopped it ends the turn
  } else {
    explain(live, send, problem);
    // An earlier turn may still be running.
    if (!isMessageUnderWay(live) && turnSignOf(live.conversation.messages) !== "working") endTurn(live, { ok: false });
  }
  void saveBootCache(); // or the next page would send it after all
}

function explain(live: LiveThread, send: SendTracker, problem: unknown): void {
  const { threadId } = live;
  const reason = reasonOf(problem);
  const heldBy = problem instanceof UnsentMessage ? problem.heldBy : undefined;
  console.info(`[orvane bots] send to ${threadId} ${heldBy ? `held by ${heldBy}` : "failed"}: ${reason}`);
  const at = Date.now();
  const errorText = (text: string) => turnErrorText(text, `send to ${threadId}`);
  const add = (id: string, text: string) =>
    addRow(live, { id, role: "bot", kind: "text", text, at, turnTerminal: true });
  if (!heldBy) add(`send-error:${at}`, errorText(`Could not reach this bot's computer: ${reason}`));
  else if (heldBy !== "agent") add(`${heldBy}-held:${at}`, `${WARNING_SIGN} ${reason}`);
  else {
    add(rowId(threadId, numberOfRow(send.rowId) ?? at, "error"), errorText(reason));
    goBackToBotsModel(live, reason);
  }
}
