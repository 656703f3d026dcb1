import { ignored } from "@shared/errors/ignored";
import type { RuntimeToolPart } from "@shared/runtime/messages";
import { emitBotFrame } from "../../bots/bot-events";
import { type BotRecord, botIdOf } from "../../bots/bot-record";
import { firstValidTime } from "../../bots/platform-records";
import { listBots } from "../../bots/registry";
import { reloadBotSessions } from "../../bots/thread-sessions";
import { pollThreadTitle } from "../../bots/title-poll";
import { getLiveRecord, type LiveThread } from "../../threads/live-threads";
import { messagesWithoutSteers } from "../../threads/messages-without-steers";
import { openLiveThread } from "../live-stream";

const HAND_OVER_TOOL = /(?:^|_)(?:ask_bot|delegate_bot|send_message)$/;

export function isHandOver({ tool }: RuntimeToolPart): boolean {
  return HAND_OVER_TOOL.test(tool);
}

/**
 * Lists and follows the threads in which other bots work on what this turn has handed over. The platform does not
 * report new threads, and a bot may be waiting for the user's approval there.
 */
export function followHandOvers(live: LiveThread): void {
  const messages = messagesWithoutSteers(live);
  const start = messages.findLastIndex(({ info }) => info.role === "user");
  const turn = messages.slice(start + 1);
  const inputs = turn.flatMap(({ parts }) =>
    [...parts.values()].flatMap((part) =>
      part.type === "tool" && isHandOver(part) ? Object.values(part.state.input ?? {}) : [],
    ),
  );
  const named = new Set(inputs.map((value) => String(value).replace(/^@/, "").toLowerCase()));
  const isNamed = (bot: BotRecord) => named.has(bot.project.name.toLowerCase()) || named.has(botIdOf(bot));
  const startedAt = messages[start]?.info.time.created ?? Number.POSITIVE_INFINITY;
  for (const bot of listBots().filter(isNamed)) void followNewThreads(bot, startedAt);
}

/** Follows the threads that this page did not know, and those created since the turn started. */
async function followNewThreads(bot: BotRecord, turnStartedAt: number): Promise<void> {
  const known = new Set(bot.sessions.map(({ session_id: id }) => id));
  await reloadBotSessions(bot).catch(ignored("the next refresh lists the threads"));
  emitBotFrame(bot);
  for (const { session_id: id, status, created_at } of bot.sessions) {
    const isNew = !known.has(id) || (firstValidTime(created_at) ?? 0) >= turnStartedAt;
    if (!isNew || status === "stopped") continue; // opening a thread would start its computer
    pollThreadTitle(bot, id);
    const isFollowed = getLiveRecord(id) !== undefined;
    const opening = openLiveThread(bot, id);
    // This bot may have handed work on to another bot before this page followed its thread.
    opening.then((live) => isFollowed || followHandOvers(live)).catch(ignored("it retries on its own"));
  }
}
