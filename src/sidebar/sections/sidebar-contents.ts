import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { type SectionKey, teamKey } from "./section-keys";

/** A block of the sidebar's list, with the ids of those in it. */
export interface SidebarSection {
  readonly key: SectionKey;
  /** Set for a block that is a team. */
  readonly team?: string;
  /** The team's chief of staff stands before all others. */
  readonly chiefIds: readonly string[];
  readonly groupIds: readonly string[];
  readonly botIds: readonly string[];
}

export interface SidebarContents {
  /** Without a team, the chief of staff stands above all blocks. */
  readonly chiefId: string | undefined;
  /** In their default order. Teams are there without anybody in them, all other blocks are not. */
  readonly sections: readonly SidebarSection[];
}

interface Everybody {
  readonly bots: readonly Bot[];
  readonly groups: readonly Group[];
  /** The names of the teams that are known by themselves. */
  readonly teams: readonly string[];
}

/** Where each bot and each group chat stands: a pinned bot only under Pinned, an archived one nowhere. */
export function sidebarContents({ bots, groups, teams }: Everybody): SidebarContents {
  const visible = bots.filter(({ hidden }) => !hidden);
  const chiefs = visible.filter(({ chiefOfStaff }) => chiefOfStaff);
  const others = visible.filter(({ chiefOfStaff }) => !chiefOfStaff);
  const unpinned = others.filter(({ pinned }) => !pinned);
  const rooms = groups.filter(({ dm }) => !dm);

  const ofTeam = (members: readonly { readonly id: string; readonly section?: string }[], team: string) =>
    members.filter(({ section = "" }) => section === team).map(({ id }) => id);
  const block = (key: SectionKey, members: Partial<SidebarSection>): SidebarSection => ({
    key,
    chiefIds: [],
    groupIds: [],
    botIds: [],
    ...members,
  });

  const builtIn = [
    block("builtin:pinned", { botIds: others.filter(({ pinned }) => pinned).map(({ id }) => id) }),
    block("builtin:channels", { groupIds: ofTeam(rooms, "") }),
    block("builtin:bot-chats", { groupIds: groups.filter(({ dm }) => dm).map(({ id }) => id) }),
    block("builtin:bots", { botIds: ofTeam(unpinned, "") }),
  ];
  const named = [...unpinned, ...chiefs, ...rooms].flatMap(({ section }) => section || []);
  const teamBlocks = [...new Set([...teams, ...named])].map((team) =>
    block(teamKey(team), {
      team,
      chiefIds: ofTeam(chiefs, team),
      groupIds: ofTeam(rooms, team),
      botIds: ofTeam(unpinned, team),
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
