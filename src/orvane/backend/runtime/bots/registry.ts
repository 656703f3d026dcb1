import { HttpError } from "../../router/responses";
import { type BotRecord, botIdOf, findSession } from "./bot-record";

/** The person's bots by id, and the order in which they are listed. */
const bots = new Map<string, BotRecord>();
let order: readonly string[] = [];

/** Sessions in which a bot works for a room. They are no threads that a person opens. */
const roomSeats = new Set<string>();

export function listBots(): readonly BotRecord[] {
  return order.flatMap((id) => bots.get(id) ?? []);
}

export function findBot(botId: string): BotRecord | undefined {
  return bots.get(botId);
}

/** The bot, or the failure that a route answers with. */
export function requireBot(botId: string): BotRecord {
  const bot = bots.get(botId);
  if (!bot) throw new HttpError("No such bot", 404);
  return bot;
}

export function findBotByThread(threadId: string): BotRecord | undefined {
  return [...bots.values()].find((bot) => findSession(bot, threadId));
}

/** Lists exactly these bots from now on, in this order. */
export function setBots(listed: readonly BotRecord[]): void {
  bots.clear();
  for (const bot of listed) bots.set(botIdOf(bot), bot);
  order = listed.map(botIdOf);
}

export function addFirstBot(bot: BotRecord): void {
  setBots([bot, ...listBots().filter((other) => botIdOf(other) !== botIdOf(bot))]);
}

export function removeBot(botId: string): void {
  setBots(listBots().filter((bot) => botIdOf(bot) !== botId));
}

/** Sets sessions apart as the private seats of rooms. */
export function markRoomSeatSessions(sessionIds: readonly string[]): void {
  for (const id of sessionIds) roomSeats.add(id);
}

export function isRoomSeat(sessionId: string): boolean {
  return roomSeats.has(sessionId);
}

/** The newest thread that a person can open. */
export function newestThreadId(bot: BotRecord): string | null {
  return bot.sessions.find(({ session_id: id }) => !isRoomSeat(id))?.session_id ?? null;
}
