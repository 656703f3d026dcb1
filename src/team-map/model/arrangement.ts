import type { Bot } from "@/lib/records/bot";
import type { TeamSection } from "./team-section";

/** The user's own arrangement of the map. It changes neither teams nor their members. */

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** The places of the team tiles that the user has moved, by team key, in world pixels. */
export type TilePositions = ReadonlyMap<string, Point>;

/** The user's order of bots in a team, as ids by team key. */
export type BotOrder = ReadonlyMap<string, readonly string[]>;

const POSITION_LIMIT = 100_000;

/** Reads a stored value, without its invalid entries. */
export function parseTilePositions(value: unknown): TilePositions {
  return parseEntries(value, (entry) => {
    const { x, y } = isRecord(entry) ? entry : {};
    return isCoordinate(x) && isCoordinate(y) ? { x, y } : undefined;
  });
}

/** Reads a stored value, without its invalid entries. */
export function parseBotOrder(value: unknown): BotOrder {
  return parseEntries(value, (entry) => {
    if (!Array.isArray(entry)) return undefined;
    return [...new Set(entry.filter((id): id is string => typeof id === "string" && id !== ""))];
  });
}

function parseEntries<Entry>(value: unknown, parse: (entry: unknown) => Entry | undefined): ReadonlyMap<string, Entry> {
  const entries = isRecord(value) ? Object.entries(value) : [];
  return new Map(
    entries.flatMap(([key, entry]) => {
      const parsed = parse(entry);
      return parsed === undefined ? [] : [[key, parsed] as const];
    }),
  );
}

function isRecord(value: unknown): value is Readonly<Record<string, unknown>> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

function isCoordinate(value: unknown): value is number {
  return typeof value === "number" && Math.abs(value) < POSITION_LIMIT;
}

/** Sorts bots by the stored order. Bots that are missing there come last, in their previous order. */
function orderByStoredIds(bots: readonly Bot[], ids: readonly string[] = []): readonly Bot[] {
  const places = new Map(ids.map((id, place) => [id, place]));
  const placeOf = ({ id }: Bot) => places.get(id) ?? ids.length;
  return [...bots].sort((one, other) => placeOf(one) - placeOf(other));
}

/** The bots' ids with one moved to `index`, or as near to it as the list allows. */
function moveIdTo(bots: readonly Bot[], id: string, index: number): readonly string[] {
  const ids = bots.map((bot) => bot.id);
  if (!ids.includes(id)) return ids;
  return ids.filter((other) => other !== id).toSpliced(Math.max(0, index), 0, id);
}

/** A team's bots in columns: its chiefs and its members, each in the stored order. Teams without bots have none. */
export function lanesOf({ key, chiefs, members }: TeamSection, order: BotOrder): readonly (readonly Bot[])[] {
  return [chiefs, members].filter(({ length }) => length > 0).map((lane) => orderByStoredIds(lane, order.get(key)));
}

/** The team's new order after one of its bots has been moved to a place in its lane. */
export function arrangedIds(lanes: readonly (readonly Bot[])[], id: string, place: number): readonly string[] {
  return lanes.flatMap((lane) => moveIdTo(lane, id, place));
}

/** A bot on the map: its team, and its lane in the order that is shown. */
export interface BotHome {
  readonly bot: Bot;
  readonly section: TeamSection;
  readonly lane: readonly Bot[];
}

export function homeOfBot(sections: readonly TeamSection[], order: BotOrder, botId: string): BotHome | undefined {
  for (const section of sections) {
    for (const lane of lanesOf(section, order)) {
      const bot = lane.find(({ id }) => id === botId);
      if (bot) return { bot, section, lane };
    }
  }
  return undefined;
}
