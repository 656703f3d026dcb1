import { useAppStore, useStore } from "@/store";
import { ArchivedBotsDialog } from "../archive/archived-bots-dialog";
import { CreateGroupDialog } from "../groups/create-group-dialog";
import { SectionPicker } from "../teams/section-picker";
import { TeamDialog } from "../teams/team-dialog";
import { FolderDialog } from "../threads/folder-dialog";
import { ConfirmArchiveTeamDialog, ConfirmBotDialog, ConfirmDeleteGroupDialog } from "./confirm-dialogs";
import type { OverlayOf, SidebarOverlay } from "./overlay";

interface Closable {
  readonly onClose: () => void;
}

interface SidebarOverlaysProps extends Closable {
  readonly overlay: SidebarOverlay;
  readonly onFolderCreated: (folderId: string) => void;
}

/** Renders the sidebar's open picker or dialog. */
export function SidebarOverlays({ overlay, onClose, onFolderCreated }: SidebarOverlaysProps) {
  switch (overlay.kind) {
    case "bot-team":
    case "group-team":
      return <TeamOfMember {...overlay} onClose={onClose} />;
    case "archive-bot":
      return <ConfirmBotDialog action="archive" botId={overlay.botId} onClose={onClose} />;
    case "delete-bot":
      return <ConfirmBotDialog action="delete" botId={overlay.botId} onClose={onClose} />;
    case "delete-group":
      return <ConfirmDeleteGroupDialog groupId={overlay.groupId} onClose={onClose} />;
    case "archive-team":
      return <ConfirmArchiveTeamDialog team={overlay.team} onClose={onClose} />;
    case "folder":
      return <FolderDialog {...overlay} onCreated={({ id }) => onFolderCreated(id)} onClose={onClose} />;
    case "add-to-team":
      return <TeamDialog mode={{ kind: "add", team: overlay.team }} onClose={onClose} />;
    case "rename-team":
      return <TeamDialog mode={{ kind: "rename", team: overlay.team }} onClose={onClose} />;
    case "new-group":
      return <CreateGroupDialog onClose={onClose} />;
    case "archived-bots":
      return <ArchivedBotsDialog onClose={onClose} />;
  }
}

function TeamOfMember({ onClose, at, ...member }: OverlayOf<"bot-team" | "group-team"> & Closable) {
  const { dispatch } = useStore();
  const current = useAppStore(({ bots, groups }) => {
    const owner =
      member.kind === "bot-team"
        ? bots.find(({ id }) => id === member.botId)
        : groups.find(({ id }) => id === member.groupId);
    return owner?.section ?? "";
  });
  function moveToTeam(section: string | null) {
    if (member.kind === "bot-team") dispatch({ type: "updateBot", botId: member.botId, patch: { section } });
    else dispatch({ type: "patchGroup", groupId: member.groupId, patch: { section: section ?? "" } });
  }
  return <SectionPicker at={at} current={current} onAssign={moveToTeam} onClose={onClose} />;
}
