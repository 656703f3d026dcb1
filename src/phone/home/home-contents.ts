import { botLastActivityAt } from "@/lib/bots/bot-activity";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { foldText } from "@/lib/text/fold-text";
import { type RecencyBucket, recencyBucket } from "@/lib/time/recency";

export interface HomeRecords {
  readonly bots: readonly Bot[];
  readonly groups: readonly Group[];
  /** The stored team names, including teams without members. */
  readonly sections: readonly string[];
}

/** The contents of the phone's home screen. Bots and rooms are given by id, latest activity first. */
export interface HomeContents {
  readonly botCount: number;
  readonly pinned: readonly string[];
  /** Rooms without a team. */
  readonly rooms: readonly string[];
  /** Undefined if no team exists. Empty if teams exist but the search hides all of them. */
  readonly teams: readonly HomeTeam[] | undefined;
  /** The bots that are in no team, and not pinned. */
  readonly otherBots: readonly string[];
  /** `otherBots`, grouped by their last activity. */
  readonly bands: readonly { readonly band: RecencyBucket; readonly bots: readonly string[] }[];
}

interface HomeTeam {
  readonly name: string;
  readonly bots: readonly string[];
  readonly rooms: readonly string[];
}

const BANDS: readonly RecencyBucket[] = ["today", "week", "earlier"];

/** Groups bots and rooms for the home screen. A pinned bot appears only among the pinned ones. */
export function homeContents({ bots, groups, sections }: HomeRecords, typed = "", now = Date.now()): HomeContents {
  const query = foldText(typed.trim());
  const matchesQuery = ({ name }: { readonly name: string }) => foldText(name).includes(query);
  const visible = visibleBots(bots, now);
  const rooms = groups.filter(({ dm }) => !dm);
  const foundBots = visible.filter(({ bot }) => matchesQuery(bot));
  const foundRooms = rooms.filter(matchesQuery);
  const loose = foundBots.filter(({ bot }) => !bot.pinned);
  const others = loose.filter(({ bot }) => teamOf(bot) === "");

  const hasTeams = teamNames(sections, [...visible.map(({ bot }) => bot), ...rooms]).length > 0;
  // A search hides the teams in which it finds nothing.
  const names = teamNames(query ? [] : sections, [...foundBots.map(({ bot }) => bot), ...foundRooms]);
  const teams = names.map((name) => ({
    name,
    bots: loose.filter(({ bot }) => teamOf(bot) === name).map(({ bot }) => bot.id),
    rooms: idsOf(foundRooms.filter((room) => teamOf(room) === name)),
  }));
  return {
    botCount: visible.length,
    pinned: idsOf(foundBots.map(({ bot }) => bot).filter(({ pinned }) => pinned)),
    rooms: idsOf(foundRooms.filter((room) => teamOf(room) === "")),
    teams: hasTeams ? teams.filter((team) => !query || team.bots.length + team.rooms.length > 0) : undefined,
    otherBots: others.map(({ bot }) => bot.id),
    bands: BANDS.map((band) => ({
      band,
      bots: others.filter(({ activeAt }) => recencyBucket(activeAt, now) === band).map(({ bot }) => bot.id),
    })).filter(({ bots: inBand }) => inBand.length > 0),
  };
}

/** The names of all teams: the stored ones, then those that are only mentioned by bots and rooms. */
export function allTeamNames({ bots, groups, sections }: HomeRecords): readonly string[] {
  return teamNames(sections, [...bots.filter(({ hidden }) => !hidden), ...groups.filter(({ dm }) => !dm)]);
}

interface ActiveBot {
  readonly bot: Bot;
  readonly activeAt: number;
}

function visibleBots(bots: readonly Bot[], now: number): readonly ActiveBot[] {
  return bots
    .filter(({ hidden }) => !hidden)
    .map((bot) => ({ bot, activeAt: botLastActivityAt(bot, now) || bot.createdAt }))
    .toSorted((one, other) => other.activeAt - one.activeAt);
}

type Member = Pick<Bot | Group, "section">;

function teamNames(sections: readonly string[], members: readonly Member[]): readonly string[] {
  const names = [...sections.map((name) => name.trim()), ...members.map(teamOf)];
  return [...new Set(names)].filter(Boolean);
}

function teamOf({ section = "" }: Member): string {
  return section.trim();
}

function idsOf(records: readonly { readonly id: string }[]): readonly string[] {
  return records.map(({ id }) => id);
}
