import { useAppStore, useStore } from "@/store";
import { ArchivedBotsDialog } from "../archive/ArchivedBotsDialog";
import { archiveTeamObstacle } from "../archive/archivable-bot";
import { teamMembers } from "../archive/archive-bots";
import { BotMenu } from "../bots/BotMenu";
import { CreateGroupDialog } from "../groups/CreateGroupDialog";
import { GroupMenu } from "../groups/GroupMenu";
import { TeamDialog } from "../teams/TeamDialog";
import { TeamMenu } from "../teams/TeamMenu";
import { TeamPicker } from "../teams/TeamPicker";
import { deleteTeam } from "../teams/team-requests";
import { FolderDialog } from "../threads/FolderDialog";
import type { OverlayHost, OverlayOf, SidebarOverlay } from "./overlay";
import { BotQuestion, GroupQuestion, TeamQuestion } from "./questions";

/** The menu, dialog or question that stands open over the sidebar. */
export function SidebarOverlays({ overlay, ...host }: OverlayHost & { readonly overlay: SidebarOverlay }) {
  const { report, onClose } = host;
  switch (overlay.kind) {
    case "bot-menu":
      return <BotMenu {...overlay} onClose={onClose} />;
    case "group-menu":
      return <GroupMenu {...overlay} onClose={onClose} />;
    case "team-menu":
      return <MenuOfTeam {...overlay} report={report} onClose={onClose} />;
    case "bot-team":
    case "group-team":
      return <TeamOfMember {...overlay} onClose={onClose} />;
    case "archive-bot":
      return <BotQuestion {...host} action="archive" botId={overlay.botId} />;
    case "delete-bot":
      return <BotQuestion {...host} action="delete" botId={overlay.botId} />;
    case "delete-group":
      return <GroupQuestion {...host} groupId={overlay.groupId} />;
    case "archive-team":
      return <TeamQuestion {...host} team={overlay.team} />;
    case "folder":
      return <FolderDialog botId={overlay.botId} folder={overlay.folder} onClose={onClose} />;
    case "add-to-team":
      return <TeamDialog mode={{ kind: "add", team: overlay.team }} onClose={onClose} />;
    case "rename-team":
      return <TeamDialog mode={{ kind: "rename", team: overlay.team }} onClose={onClose} />;
    case "new-group":
      return <CreateGroupDialog onClose={onClose} />;
    case "archived-bots":
      return <ArchivedBotsDialog onDone={(notice) => report(Promise.resolve(notice))} onClose={onClose} />;
  }
}

function MenuOfTeam({
  team,
  at,
  opener,
  report,
  onClose,
}: OverlayOf<"team-menu"> & Pick<OverlayHost, "report" | "onClose">) {
  const store = useStore();
  const { isOccupied, obstacle } = useAppStore((state) => {
    const { bots, groups } = teamMembers(state, team);
    return { isOccupied: bots.length + groups.length > 0, obstacle: archiveTeamObstacle(state.bots, team) };
  });
  return (
    <TeamMenu
      at={at}
      opener={opener}
      team={team}
      isOccupied={isOccupied}
      archiveObstacle={obstacle}
      onDelete={() => report(deleteTeam(store, team).then(() => undefined))}
      onClose={onClose}
    />
  );
}

function TeamOfMember({
  onClose,
  at,
  opener,
  ...member
}: OverlayOf<"bot-team" | "group-team"> & Pick<OverlayHost, "onClose">) {
  const { dispatch } = useStore();
  const current = useAppStore(({ bots, groups }) => {
    const owner =
      member.kind === "bot-team"
        ? bots.find(({ id }) => id === member.botId)
        : groups.find(({ id }) => id === member.groupId);
    return owner?.section ?? "";
  });
  function move(section: string | null) {
    if (member.kind === "bot-team") dispatch({ type: "updateBot", botId: member.botId, patch: { section } });
    else dispatch({ type: "patchGroup", groupId: member.groupId, patch: { section: section ?? "" } });
  }
  return <TeamPicker at={at} opener={opener} current={current} onPick={move} onClose={onClose} />;
}
