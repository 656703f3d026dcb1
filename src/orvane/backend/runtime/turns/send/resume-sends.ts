import { listBots } from "../../bots/registry";
import { getLiveRecord } from "../../threads/live-threads";
import { isResumable } from "./explain-unsent";
import { unlessAnyPageSends } from "./other-tabs";
import { resumeSend } from "./send-to-thread";
import { isSendTracked } from "./send-trackers";

/** Resumes the sends that were in flight when an earlier page load ended. */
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
