import { turnErrorText } from "@/lib/turn-errors/turn-error-text";
import type { LiveThread } from "../../threads/live-threads";
import { numberOfRow, rowId } from "../../threads/row-ids";
import { publishThread } from "../publish";
import { isSendTracked } from "./send-trackers";

/** Until then another window may still be sending it. */
const SENT_WITHIN_MS = 6 * 60_000;

/** Says of a message that its page was closed before it could go out. */
export function explainUnsent(live: LiveThread): void {
  const { threadId, conversation } = live;
  const lost = conversation.sent.filter(
    ({ row }) => !isSendTracked(threadId, row.id) && Date.now() - row.at > SENT_WITHIN_MS,
  );
  for (const { row } of lost) {
    const id = rowId(threadId, numberOfRow(row.id) ?? row.at, "error");
    const text = turnErrorText("This message was not sent", `send to ${threadId}`);
    conversation.placeUnsent(row.id, { id, role: "bot", kind: "text", text, at: row.at, turnTerminal: true });
  }
  if (lost.length > 0) publishThread(live);
}
