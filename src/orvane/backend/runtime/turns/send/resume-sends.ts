import { ignored } from "@shared/errors/ignored";
import type { TextMessage } from "@/lib/records/message";
import { claimSend, isRestoredSend, readSendsOfOtherTabs, takeOverSend } from "../../bots/boot-cache";
import { emitBotFrame } from "../../bots/bot-events";
import { loadBot } from "../../bots/load-bots";
import { findBot, listBots } from "../../bots/registry";
import { reloadBotSessions } from "../../bots/thread-sessions";
import { getLiveRecord } from "../../threads/live-threads";
import { isResumable } from "./explain-unsent";
import { runUnlessAnyPageSends } from "./other-tabs";
import { resumeSend } from "./send-to-thread";
import { isSendTracked } from "./send-trackers";

/** The threads to which another tab was sending when this page tried to resume their messages. */
const sentElsewhere = new Set<string>();

/**
 * Resumes sending messages to new bots that the boot cache lacks, because the tab that saved the cache last did not
 * know these bots. Call it after the cache was restored.
 */
export async function resumeSendsToNewBots(): Promise<void> {
  const send = (await readSendsOfOtherTabs()).find(({ botId }) => !findBot(botId));
  if (!send) return;
  await loadBot(send.botId).catch(ignored("it was deleted, but the others may not be"));
  await takeOverSends();
}

/** Resumes the sends that were in flight when an earlier page load ended. */
export function resumeSends(): void {
  // For the threads in `sentElsewhere`, read the stored messages again: the user may have stopped some in the other
  // tab.
  if (sentElsewhere.size > 0) void takeOverSends();
  for (const threadId of listBots().flatMap(({ messages }) => [...messages.keys()])) {
    const live = getLiveRecord(threadId);
    const isLeft = (row: TextMessage) => sentElsewhere.has(threadId) && isRestoredSend(row);
    const unsent =
      live?.conversation.sent.filter(
        ({ row }) => !isSendTracked(threadId, row.id) && isResumable(row) && !isLeft(row),
      ) ?? [];
    if (!live || unsent.length === 0) continue;
    void runUnlessAnyPageSends(threadId, () => {
      for (const { row } of unsent) {
        claimSend(row);
        resumeSend(live, row);
      }
    }).then((isResumed) => isResumed || sentElsewhere.add(threadId));
  }
}

/**
 * How long to wait before trying again, if another tab is still sending to the thread, for example because the browser
 * is offline.
 */
const RETRY_MS = 5000;

let retry: ReturnType<typeof setTimeout> | undefined;

/** Resumes the sends that other tabs have left unfinished. Those that the user has stopped are no longer stored. */
export async function takeOverSends(): Promise<void> {
  clearTimeout(retry);
  const readUnsent = async () => (await readSendsOfOtherTabs()).filter(({ row }) => isResumable(row));
  for (const [threadId, botId] of new Map((await readUnsent()).map((send) => [send.threadId, send.botId]))) {
    const bot = findBot(botId);
    if (!bot) continue;
    await reloadBotSessions(bot).catch(ignored("the thread is usually known already"));
    const unsent = (await readUnsent()).filter((send) => send.threadId === threadId);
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
