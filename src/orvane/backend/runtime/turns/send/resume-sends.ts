import { listBots } from "../../bots/registry";
import { getLiveRecord } from "../../threads/live-threads";
import { isResumable } from "./explain-unsent";
import { unlessAnyPageSends } from "./other-pages";
import { resumeSend } from "./send-to-thread";
import { isSendTracked } from "./send-trackers";

/** Goes on with the messages that an earlier page was sending when it was closed. */
export function resumeSends(): void {
  for (const threadId of listBots().flatMap(({ messages }) => [...messages.keys()])) {
    const live = getLiveRecord(threadId);
    const unsent =
      live?.conversation.sent.filter(({ row }) => !isSendTracked(threadId, row.id) && isResumable(row)) ?? [];
    if (!live || unsent.length === 0) continue;
    unlessAnyPageSends(threadId, () => {
      for (const { row } of unsent) resumeSend(live, row);
    });
  }
}
