import { teamLabel, teamOf } from "@/lib/bots/team";
import type { Bot } from "@/lib/records/bot";
import type { AppState } from "@/store";

/** One team of the map, with its visible bots. */
export interface TeamSection {
  /** The team's name; "" for the default team. */
  readonly key: string;
  readonly name: string;
  readonly chiefs: readonly Bot[];
  readonly members: readonly Bot[];
}

/** The teams of the map: the default team first, then the sidebar's teams in its order, then all others. */
export function teamSections({ bots, groups, sections }: Pick<AppState, "bots" | "groups" | "sections">) {
  const names = [...new Set([...sections, ...groups.flatMap(({ section }) => section ?? [])])];
  const sectionRank = ({ key }: TeamSection) => {
    const place = names.indexOf(key);
    if (key === "") return -1;
    return place === -1 ? names.length : place;
  };
  return groupBotsBySection(bots, names).sort((one, other) => sectionRank(one) - sectionRank(other));
}

/** Hidden bots are left out. The named sections are included even if they are empty. */
function groupBotsBySection(bots: readonly Bot[], sectionNames: readonly string[]): TeamSection[] {
  const visible = bots.filter(({ hidden }) => !hidden);
  const keys = new Set([
    ...visible.map(({ section }) => teamOf(section)),
    ...sectionNames.map(teamOf).filter((key) => key !== ""),
  ]);
  return Array.from(keys, (key) => {
    const team = visible.filter(({ section }) => teamOf(section) === key);
    return {
      key,
      name: teamLabel(key),
      chiefs: team.filter(({ chiefOfStaff }) => chiefOfStaff),
      members: team.filter(({ chiefOfStaff }) => !chiefOfStaff),
    };
  });
}

/** Whether a team has neither bots, hidden ones included, nor group chats. */
export function isTeamEmpty({ bots, groups }: Pick<AppState, "bots" | "groups">, key: string): boolean {
  return [...bots, ...groups].every(({ section }) => teamOf(section) !== key);
}
