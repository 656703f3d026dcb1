import { ignored } from "@shared/errors/ignored";
import { claimSend, readSendsOfOtherTabs, takeOverSend } from "../../bots/boot-cache";
import { emitBotFrame } from "../../bots/bot-events";
import { findBot, listBots } from "../../bots/registry";
import { reloadBotSessions } from "../../bots/thread-sessions";
import { getLiveRecord } from "../../threads/live-threads";
import { isResumable } from "./explain-unsent";
import { runUnlessAnyPageSends } from "./other-tabs";
import { resumeSend } from "./send-to-thread";
import { isSendTracked } from "./send-trackers";

/** Resumes the sends that were in flight when an earlier page load ended. */
export function resumeSends(): void {
  for (const threadId of listBots().flatMap(({ messages }) => [...messages.keys()])) {
    const live = getLiveRecord(threadId);
    const unsent =
      live?.conversation.sent.filter(({ row }) => !isSendTracked(threadId, row.id) && isResumable(row)) ?? [];
    if (!live || unsent.length === 0) continue;
    runUnlessAnyPageSends(threadId, () => {
      for (const { row } of unsent) {
        claimSend(row);
        resumeSend(live, row);
      }
    });
  }
}

/**
 * How long to wait before trying again, if another tab is still sending to the thread, for example because the browser
 * is offline.
 */
const RETRY_MS = 5000;

let retry: ReturnType<typeof setTimeout> | undefined;

/** Resumes the sends that were in flight when another tab closed. */
export async function takeOverSends(): Promise<void> {
  clearTimeout(retry);
  const sends = (await readSendsOfOtherTabs()).filter(({ row }) => isResumable(row));
  for (const threadId of new Set(sends.map((send) => send.threadId))) {
    const unsent = sends.filter((send) => send.threadId === threadId);
    const bot = findBot(unsent[0]?.botId ?? "");
    if (!bot) continue;
    await reloadBotSessions(bot).catch(ignored("the thread is usually known already"));
    const isTakenOver = await runUnlessAnyPageSends(threadId, () => {
      for (const send of unsent) {
        const taken = takeOverSend(bot, send);
        if (taken) resumeSend(taken.live, taken.row);
      }
      emitBotFrame(bot);
    });
    if (isTakenOver) continue;
    clearTimeout(retry);
    retry = setTimeout(takeOverSends, RETRY_MS);
  }
}
