import { ignored } from "@shared/errors/ignored";
import { statusOf } from "@shared/errors/status";
import type { ChatMessage } from "@/lib/records/message";
import { cloudApi } from "../../platform/cloud-api";
import { loadBotAgent } from "../bots/agent";
import { setThreadBusy, setThreadWaiting } from "../bots/bot-events";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { firstValidTime } from "../bots/platform-records";
import { findBot } from "../bots/registry";
import { createRoomSeat, deleteRoomSeat, reloadBotSessions, roomThreadOf } from "../bots/thread-sessions";
import { isHistoryStale, loadThreadHistory } from "../history/thread-history";
import { closeLiveThread, openLiveThread, resumeLiveStream } from "../turns/live-stream";
import { changeRoomThread, findRoomThread } from "./group-chat-list";
import { type RoomThread, seatsOf } from "./group-chat-records";
import { roomMembersOf, seatRows, shownSeats } from "./transcript";

/** A seat is the platform session in which one bot works for one thread of a group chat. */

/** Returns the bot's seat in a group chat's thread. Creates one if there is none, or if the platform has lost it. */
export async function ensureRoomSeat(threadId: string, bot: BotRecord): Promise<string> {
  const botId = botIdOf(bot);
  if (!findRoomThread(threadId)?.thread.seats[botId]) {
    await reloadBotSessions(bot).catch(ignored("creating a seat reports its own failure"));
    adoptListedSeats(bot);
  }
  const { room, thread } = findRoomThread(threadId) ?? {};
  if (!room || !thread) throw new Error("The room thread was deleted");
  const known = thread.seats[botId];
  if (known && (findSession(bot, known) || (await isOnPlatform(bot, known)))) return known;
  await loadBotAgent(bot).catch(ignored("the platform then uses the project's default agent"));
  const { session_id: sessionId } = await createRoomSeat(bot, seatName(room.name), threadId);
  const kept = changeRoomThread(threadId, ({ seats }) => ({ seats: { ...seats, [botId]: sessionId } }));
  if (kept) return sessionId;
  await deleteRoomSeat(bot, sessionId); // the thread was deleted meanwhile, so nothing else would delete its new seat
  throw new Error("The room thread was deleted");
}

/** Replaces a seat whose computer does not start. The bot's next prompt then contains the conversation so far. */
export async function retireRoomSeat(
  threadId: string,
  bot: BotRecord,
  sessionId: string,
  stage: string,
): Promise<string> {
  const botId = botIdOf(bot);
  const { name } = bot.project;
  console.warn(
    `[orvane rooms] ${findRoomThread(threadId)?.room.name}: ${name}'s computer will not start (stage: ${stage}, session ${sessionId}) — moving it to a fresh session`,
  );
  closeLiveThread(sessionId);
  bot.live.delete(sessionId);
  setThreadBusy(bot, sessionId, false);
  setThreadWaiting(bot, sessionId, false);
  changeRoomThread(threadId, (thread) => {
    const { [botId]: _, ...seats } = thread.seats;
    return {
      seats,
      ...addRetiredSeat(thread, botId, sessionId),
      catchUpFor: [...new Set([...thread.catchUpFor, botId])],
    };
  });
  return ensureRoomSeat(threadId, bot);
}

/**
 * Replaces the thread's seats with those that the relay uses. Replaced seats are retired, not deleted, so that their
 * messages stay in the transcript.
 */
export async function adoptRelaySeats(threadId: string, relayed: Readonly<Record<string, string>>): Promise<boolean> {
  const known = findRoomThread(threadId)?.thread.seats ?? {};
  const fresh = Object.entries(relayed).filter(([botId, sessionId]) => known[botId] !== sessionId);
  if (fresh.length === 0) return false;
  changeRoomThread(threadId, (thread) => {
    let retired: Pick<RoomThread, "retiredSeats"> = thread;
    for (const [botId] of fresh) {
      const replaced = thread.seats[botId];
      if (replaced) retired = addRetiredSeat(retired, botId, replaced);
    }
    return { seats: { ...thread.seats, ...Object.fromEntries(fresh) }, retiredSeats: retired.retiredSeats };
  });
  await Promise.all(fresh.map(([botId, sessionId]) => ensureSessionListed(botId, sessionId)));
  return true;
}

/**
 * Adds seats that are in the bot's session list but missing from the group chats' threads. An earlier page may have
 * crashed before these were stored, and the bot may have replied there.
 */
export function adoptListedSeats(bot: BotRecord): void {
  const botId = botIdOf(bot);
  const createdAt = (sessionId = "") => firstValidTime(findSession(bot, sessionId)?.created_at) ?? 0;
  for (const session of bot.sessions) {
    const { session_id: sessionId } = session;
    const threadId = roomThreadOf(session);
    const thread = threadId === undefined ? undefined : findRoomThread(threadId)?.thread;
    if (!thread || seatsOf(thread).some((seat) => seat.sessionId === sessionId)) continue;
    const known = thread.seats[botId];
    const isCurrent = !known || createdAt(sessionId) > createdAt(known);
    const replaced = isCurrent ? known : sessionId;
    changeRoomThread(thread.threadId, ({ seats }) => ({
      ...(isCurrent && { seats: { ...seats, [botId]: sessionId } }),
      ...(replaced && addRetiredSeat(thread, botId, replaced)),
    }));
  }
}

/**
 * The id of the session whose bot sent the user this request. Undefined if the group chat's thread does not show the
 * request.
 */
export function findAskingSeat(threadId: string, requestId: string): string | undefined {
  const { room, thread } = findRoomThread(threadId) ?? {};
  if (!room || !thread) return undefined;
  const isAsked = (row: ChatMessage) => row.kind === "options" && row.card.requestId === requestId;
  return shownSeats(room, thread).find((seat) => seatRows(seat).some(isAsked))?.sessionId;
}

/** Loads the messages of each seat in a group chat's thread, if they are missing or may be stale. Never rejects. */
export async function loadRoomSeatHistories(threadId: string, { force = false } = {}): Promise<void> {
  const { room, thread } = findRoomThread(threadId) ?? {};
  if (!room || !thread) return;
  await Promise.all(
    shownSeats(room, thread).map(async ({ bot, sessionId }) => {
      const isWorking = findSession(bot, sessionId)?.status === "running" && thread.seats[botIdOf(bot)] === sessionId;
      if (bot.live.has(sessionId)) {
        if (force) resumeLiveStream(sessionId); // it is suspended while the computer sleeps
        return;
      }
      if (!force && !isHistoryStale(bot, sessionId)) return;
      if (isWorking && (await connectToSeat(bot, sessionId))) return;
      await loadThreadHistory(bot, sessionId).catch((error) =>
        console.warn(`[orvane rooms] ${room.name}: ${bot.project.name}'s history did not load:`, error),
      );
    }),
  );
}

/** Deletes the thread's current and earlier seats, locally and on the platform. Never rejects. */
export async function deleteRoomSeats(thread: RoomThread): Promise<void> {
  await Promise.all(
    seatsOf(thread).map(async ({ botId, sessionId }) => {
      const bot = findBot(botId);
      if (bot) await deleteRoomSeat(bot, sessionId);
    }),
  );
}

/** The session title of a group chat's seats on the platform. */
export function seatName(roomName: string): string {
  return `Room: ${roomName}`;
}

/** Connects to a seat's agent. Returns whether its computer could be reached. */
export function connectToSeat(bot: BotRecord, sessionId: string): Promise<boolean> {
  return openLiveThread(bot, sessionId).then(
    () => true,
    () => false,
  );
}

/** Connects to the agents of all seats in a group chat's thread. */
export function connectToSeats(threadId: string): void {
  const { room, thread } = findRoomThread(threadId) ?? {};
  if (!room || !thread) return;
  for (const bot of roomMembersOf(room)) {
    const sessionId = thread.seats[botIdOf(bot)];
    if (sessionId) void connectToSeat(bot, sessionId); // retries on its own
  }
}

function addRetiredSeat(
  { retiredSeats }: Pick<RoomThread, "retiredSeats">,
  botId: string,
  sessionId: string,
): Pick<RoomThread, "retiredSeats"> {
  const others = retiredSeats.filter((seat) => seat.sessionId !== sessionId);
  return { retiredSeats: [...others, { botId, sessionId }] };
}

async function isOnPlatform(bot: BotRecord, sessionId: string): Promise<boolean> {
  try {
    await cloudApi.get(`/projects/${botIdOf(bot)}/sessions/${sessionId}`);
    await reloadBotSessions(bot).catch(ignored("the seat exists, and the next list has it"));
    return true;
  } catch (error) {
    return statusOf(error) !== 404;
  }
}

/**
 * Reloads the bot's sessions if this session is missing from them. The platform or another device may have created it.
 */
async function ensureSessionListed(botId: string, sessionId: string): Promise<void> {
  const bot = findBot(botId);
  if (bot && !findSession(bot, sessionId)) await reloadBotSessions(bot).catch(ignored("the next list has it"));
}
