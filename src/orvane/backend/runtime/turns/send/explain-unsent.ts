import type { TextMessage } from "@/lib/records/message";
import { turnErrorText } from "@/lib/turn-errors/turn-error-text";
import type { LiveThread } from "../../threads/live-threads";
import { numberOfRow, rowId } from "../../threads/row-ids";
import { publishThread } from "../publish";
import { isSendTracked } from "./send-trackers";

/** What is older is not sent any more: the person no longer expects that. */
const RESUMED_WITHIN_MS = 6 * 60_000;

/** Says of a message that its page was closed before it could go out. */
export function explainUnsent(live: LiveThread): void {
  const { threadId, conversation } = live;
  const lost = conversation.sent.filter(({ row }) => !isSendTracked(threadId, row.id) && !isResumable(row));
  for (const { row } of lost) {
    const id = rowId(threadId, numberOfRow(row.id) ?? row.at, "error");
    const text = turnErrorText("This message was not sent", `send to ${threadId}`);
    conversation.placeUnsent(row.id, { id, role: "bot", kind: "text", text, at: row.at, turnTerminal: true });
  }
  if (lost.length > 0) publishThread(live);
}

/** Whether a message that an earlier page was sending may still go out. */
export function isResumable({ at }: TextMessage): boolean {
  return Date.now() - at <= RESUMED_WITHIN_MS;
}
