import type { TextMessage } from "@/lib/records/message";
import { turnErrorText } from "@/lib/turn-errors/turn-error-text";
import type { LiveThread } from "../../threads/live-threads";
import { numberOfRow, rowId } from "../../threads/row-ids";
import { emitThreadMessages } from "../publish";
import { isSendTracked } from "./send-trackers";

/**
 * The maximum age of a pending message that is resent after a reload. The user no longer expects older ones to be sent.
 */
const RESUMED_WITHIN_MS = 6 * 60_000;

/**
 * Adds a "not sent" error after each pending message that an earlier page load left behind and that is too old to
 * resend.
 */
export function explainUnsentMessages(live: LiveThread): void {
  const { threadId, conversation } = live;
  const lost = conversation.sent.filter(({ row }) => !isSendTracked(threadId, row.id) && !isResumable(row));
  for (const { row } of lost) conversation.placeUnsentMessage(row.id, notSentRow(threadId, row.id, row.at));
  if (lost.length > 0) emitThreadMessages(live);
}

/** The error below a message that never reached the agent. The user can retry from there. */
export function notSentRow(threadId: string, messageRowId: string, at = Date.now()): TextMessage {
  const id = rowId(threadId, numberOfRow(messageRowId) ?? at, "error");
  const text = turnErrorText("This message was not sent", `send to ${threadId}`);
  return { id, role: "bot", kind: "text", text, at, turnTerminal: true };
}

/** Whether a pending message from an earlier page load is recent enough to resend. */
export function isResumable({ at }: TextMessage): boolean {
  return Date.now() - at <= RESUMED_WITHIN_MS;
}
