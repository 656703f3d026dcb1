import { botIdOf } from "../bots/bot-record";
import type { ListedMessage } from "../threads/conversation";
import type { LiveThread } from "../threads/live-threads";
import { readMessageInfo } from "../threads/runtime-records";
import { readOlderRuntimeHistory } from "./saved-history";

/**
 * Fetches the messages between those that the thread already has and `newest`, a page of its newest messages. There are
 * some if the bot has written more than a page while this computer was asleep or offline.
 */
export async function readMissedMessages(
  { bot, threadId, conversation }: LiveThread,
  newest: readonly ListedMessage[],
): Promise<readonly ListedMessage[]> {
  const oldestAt = conversation.messages[0]?.info.time.created ?? Number.POSITIVE_INFINITY;
  let missed: readonly ListedMessage[] = [];
  let first = readMessageInfo(newest[0]?.info);
  while (first && first.time.created > oldestAt && !conversation.find(first.id)) {
    const page = await readOlderRuntimeHistory(botIdOf(bot), threadId, first.id);
    const next = readMessageInfo(page[0]?.info);
    if (!next || next.time.created >= first.time.created) break; // not an older page
    missed = [...page, ...missed];
    first = next;
  }
  // Messages before the oldest known one load when the user scrolls up.
  return missed.filter(({ info }) => (readMessageInfo(info)?.time.created ?? 0) >= oldestAt);
}
