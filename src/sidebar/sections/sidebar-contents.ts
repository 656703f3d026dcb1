import { type SectionKey, sectionKey } from "@/lib/bots/section-keys";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";

export interface SidebarSection {
  readonly key: SectionKey;
  /** The team's name; undefined for built-in sections. */
  readonly team?: string;
  /** The team's chief of staff, listed before the other members. */
  readonly chiefIds: readonly string[];
  readonly groupIds: readonly string[];
  readonly botIds: readonly string[];
}

export interface SidebarContents {
  /** A chief of staff without a team, listed above all sections. */
  readonly chiefId: string | undefined;
  /** In default order. Empty teams are included; empty built-in sections are not. */
  readonly sections: readonly SidebarSection[];
}

interface SidebarMembers {
  readonly bots: readonly Bot[];
  readonly groups: readonly Group[];
  /** The stored team names, including teams without members. */
  readonly teams: readonly string[];
}

/** Assigns bots and group chats to sections. A pinned bot appears only under Pinned; archived bots are left out. */
export function groupSidebarBots({ bots, groups, teams }: SidebarMembers): SidebarContents {
  const visible = bots.filter(({ hidden }) => !hidden);
  const chiefs = visible.filter(({ chiefOfStaff }) => chiefOfStaff);
  const others = visible.filter(({ chiefOfStaff }) => !chiefOfStaff);
  const unpinned = others.filter(({ pinned }) => !pinned);
  const rooms = groups.filter(({ dm }) => !dm);

  const idsInTeam = (members: readonly { readonly id: string; readonly section?: string }[], team: string) =>
    members.filter(({ section = "" }) => section === team).map(({ id }) => id);
  const createSection = (key: SectionKey, members: Partial<SidebarSection>): SidebarSection => ({
    key,
    chiefIds: [],
    groupIds: [],
    botIds: [],
    ...members,
  });

  const builtIn = [
    createSection("builtin:pinned", { botIds: others.filter(({ pinned }) => pinned).map(({ id }) => id) }),
    createSection("builtin:channels", { groupIds: idsInTeam(rooms, "") }),
    createSection("builtin:bot-chats", { groupIds: groups.filter(({ dm }) => dm).map(({ id }) => id) }),
    createSection("builtin:bots", { botIds: idsInTeam(unpinned, "") }),
  ];
  const named = [...unpinned, ...chiefs, ...rooms].flatMap(({ section }) => section || []);
  const teamBlocks = [...new Set([...teams, ...named])].map((team) =>
    createSection(sectionKey(team), {
      team,
      chiefIds: idsInTeam(chiefs, team),
      groupIds: idsInTeam(rooms, team),
      botIds: idsInTeam(unpinned, team),
    }),
  );
  return {
    chiefId: chiefs.find(({ section }) => !section)?.id,
    sections: [...builtIn.filter((section) => !isEmpty(section)), ...teamBlocks],
  };
}

export function isEmpty({ chiefIds, groupIds, botIds }: SidebarSection): boolean {
  return chiefIds.length + groupIds.length + botIds.length === 0;
}
