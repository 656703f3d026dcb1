import { HttpError } from "../../router/responses";
import { type BotRecord, botIdOf, createBotRecord, findSession } from "./bot-record";
import { type CloudProject, type CloudSession, isAutomated } from "./platform-records";

/**
 * The metadata key that marks a session as part of a cloud room. If the thread was created for the room, the value is
 * the room's id. If an existing thread has joined the room, the platform sets the value to true while others are in the
 * room.
 */
export const CLOUD_ROOM_KEY = "cloud_room";

/** The user's bots by id; `order` holds their display order. */
const bots = new Map<string, BotRecord>();
let order: readonly string[] = [];

/** Records by bot id that were created during a load and are not in the registry's list yet. */
const unlisted = new Map<string, BotRecord>();

/** Ids of the sessions in which a bot works for a room. They are not shown as threads. */
const roomSeats = new Set<string>();

export function listBots(): readonly BotRecord[] {
  return order.flatMap((id) => bots.get(id) ?? []);
}

export function findBot(botId: string): BotRecord | undefined {
  return bots.get(botId);
}

/**
 * Returns the project's record, creating an unlisted one if needed. Each bot must have only one record, because a live
 * thread keeps the one with which it was opened. A thread can be opened before its bot is listed.
 */
export function botRecordFor(project: CloudProject): BotRecord {
  const { project_id: id } = project;
  const bot = bots.get(id) ?? unlisted.get(id) ?? createBotRecord(project);
  bot.project = project;
  if (!bots.has(id)) unlisted.set(id, bot);
  return bot;
}

/** Whether any bot has a record, listed or not. */
export function hasBotRecords(): boolean {
  return bots.size + unlisted.size > 0;
}

/** Returns the bot or throws a 404. */
export function requireBot(botId: string): BotRecord {
  const bot = bots.get(botId);
  if (!bot) throw new HttpError("No such bot", 404);
  return bot;
}

export function findBotByThread(threadId: string): BotRecord | undefined {
  return [...bots.values()].find((bot) => findSession(bot, threadId));
}

/** Replaces all bots in the registry, keeping the given order. */
export function setBots(listed: readonly BotRecord[]): void {
  bots.clear();
  for (const bot of listed) bots.set(botIdOf(bot), bot);
  order = listed.map(botIdOf);
  for (const id of order) unlisted.delete(id);
}

export function prependBot(bot: BotRecord): void {
  setBots([bot, ...listBots().filter((other) => botIdOf(other) !== botIdOf(bot))]);
}

export function removeBot(botId: string): void {
  setBots(listBots().filter((bot) => botIdOf(bot) !== botId));
}

/** Marks sessions as room seats, which hides them from the thread lists. */
export function markRoomSeatSessions(sessionIds: readonly string[]): void {
  for (const id of sessionIds) roomSeats.add(id);
}

export function isRoomSeat(sessionId: string): boolean {
  return roomSeats.has(sessionId);
}

/**
 * The id of the newest thread that is the user's own and was not started by an automation. A bot without such a thread
 * opens with a new one.
 */
export function newestThreadId(bot: BotRecord): string | null {
  return bot.sessions.find((session) => !isOpenToOthers(session) && !isAutomated(session))?.session_id ?? null;
}

/**
 * Whether other people can read a session or prompt the bot in it, because the session belongs to a room or to another
 * person.
 */
export function isOpenToOthers(session: CloudSession): boolean {
  return isForRoom(session) || session.is_owner === false;
}

/** Whether a session belongs to a room. The room's other members can prompt the bot in it. */
export function isForRoom({ session_id: id, metadata }: CloudSession): boolean {
  return isRoomSeat(id) || metadata?.[CLOUD_ROOM_KEY] !== undefined;
}
