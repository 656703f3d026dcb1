import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { abortable, pause } from "@/orvane/sdk/abortable";
import { emitFrame } from "../../../events/page-events";
import { HttpError } from "../../../router/responses";
import { saveBootCache } from "../../bots/boot-cache";
import type { BotRecord } from "../../bots/bot-record";
import { forgetComputerNotes } from "../../this-pc/noted-threads";
import { type LiveThread, liveRecordFor } from "../../threads/live-threads";
import { wakeThreadComputer } from "../computer/wake-computer";
import { openLiveThread } from "../live-stream";
import { emitThreadMessages } from "../publish";
import { rewindToRow } from "../rewind";
import { takeStoppedByUser, takeUnreportedStop, wasStoppedByUser } from "../stopping";
import { beginTurn, endTurn, isTurnOpen } from "../turn";
import { notSentRow } from "./explain-unsent";
import { addUserMessage, reserveMessageNumber, userMessage } from "./post-message";
import { sendToThread } from "./send-to-thread";
import { trackThreadSend } from "./send-trackers";

const REWIND_DEADLINE_MS = 150_000;
const REWIND_PAUSE_MS = 1000;

/**
 * Edits a user message: rewinds the agent to before it and sends the new text. The old message and everything after it
 * stay as a side branch. If the rewind fails, throws and changes nothing.
 */
export async function editMessage(bot: BotRecord, threadId: string, rowId: string, text: string): Promise<void> {
  const live = liveRecordFor(bot, threadId);
  if (isTurnOpen(live)) throw new HttpError("Wait for the current turn to finish, then edit the message", 409);
  takeStoppedByUser(threadId); // clear the flag of an earlier stop
  // Until the new text is sent, the history ends with the old reply, which must not end the turn.
  const edit = trackThreadSend(threadId, rowId);
  const { signal } = edit;
  const number = reserveMessageNumber(bot, threadId);
  beginTurn(live);
  let replyToId: string | undefined;
  try {
    await abortable(connect(bot, threadId, signal), signal).catch((error) => {
      throw signal.aborted ? new HttpError("Stopped before the edited message was sent", 409) : error;
    });
    const row = currentVersionOf(live, rowId);
    if (!row)
      throw new HttpError("This message is in an earlier version. To continue from there, branch from a reply", 409);
    replyToId = row.replyToId;
    const message = live.conversation.firstMessageFrom(row.id);
    if (message) {
      const edited = userMessage(bot, threadId, text, { replyToId, number });
      const seen = new Set(live.conversation.messages.map((known) => known.number));
      live.edit = { row: { ...edited, replaces: message.info.id }, seen };
      await saveBootCache();
      await rewindAgent(live, message.info.id);
    }
    rewindToRow(live, row.id);
    // The rewind has removed both from the agent's context: the notes about the user's computer, which must be sent
    // again, and the turn that the user stopped, which must no longer be mentioned.
    forgetComputerNotes(threadId);
    takeUnreportedStop(threadId);
  } catch (error) {
    delete live.edit;
    void saveBootCache();
    endTurn(live, { ok: false });
    edit.giveUp();
    throw error;
  }
  // The new text goes before messages that were sent during the rewind.
  const version = addUserMessage(bot, threadId, text, { replyToId, number, hasOwnTurn: true });
  delete live.edit;
  emitFrame({ kind: "thread", threadId, activeLeafId: bot.messages.get(threadId)?.at(-1)?.id ?? version.id });
  edit.continueWith(version.id);
  if (!wasStoppedByUser(threadId)) return sendToThread(bot, threadId, version, edit);
  // The user pressed Stop during the rewind. The rewind cannot be undone, so show the new version as not sent.
  edit.giveUp();
  live.conversation.releasePendingUser(version.id, notSentRow(threadId, version.id));
  emitThreadMessages(live);
}

/** Wakes the computer, which can take minutes, and opens the thread unless the user has pressed Stop meanwhile. */
async function connect(bot: BotRecord, threadId: string, signal: AbortSignal): Promise<void> {
  await wakeThreadComputer(bot, threadId);
  if (!signal.aborted) await openLiveThread(bot, threadId);
}

/**
 * Repeats a rewind that got no response, because it may have taken effect: the agent would then lack messages that the
 * thread still shows.
 */
async function rewindAgent({ handle, threadId }: LiveThread, messageId: string): Promise<void> {
  const deadline = Date.now() + REWIND_DEADLINE_MS;
  for (;;) {
    const { error, response } = await handle.rewind(messageId);
    if (!error) return;
    if (response || Date.now() > deadline || wasStoppedByUser(threadId)) {
      throw new HttpError(`Could not go back to this message: ${error.message}`, 502);
    }
    await pause(REWIND_PAUSE_MS);
  }
}

/**
 * Returns the current version of a message. The agent knows only that version, so editing an older one edits it
 * instead.
 */
function currentVersionOf({ bot, threadId, conversation }: LiveThread, rowId: string): TextMessage | undefined {
  const rows = bot.messages.get(threadId) ?? [];
  const original = rows.find(({ id }) => id === rowId);
  const earlier = new Set(conversation.sideRows.map(({ id }) => id));
  const isCurrent = (row: ChatMessage): row is TextMessage =>
    row.kind === "text" && row.role === "user" && !earlier.has(row.id);
  return rows.filter(isCurrent).find((row) => row.id === rowId || (original && row.parentId === original.parentId));
}
