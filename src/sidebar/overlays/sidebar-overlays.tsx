import { useAppStore, useStore } from "@/store";
import { ArchivedBotsDialog } from "../archive/archived-bots-dialog";
import { CreateGroupDialog } from "../groups/create-group-dialog";
import { useSidebar } from "../sidebar-context";
import { TeamDialog } from "../teams/team-dialog";
import { TeamPicker } from "../teams/team-picker";
import { FolderDialog } from "../threads/folder-dialog";
import type { OverlayOf, SidebarOverlay } from "./overlay";
import { BotQuestion, GroupQuestion, TeamQuestion } from "./questions";

interface Closable {
  readonly onClose: () => void;
}

/** The picker, dialog or question that stands open over the sidebar. */
export function SidebarOverlays({ overlay, onClose }: Closable & { readonly overlay: SidebarOverlay }) {
  const { report } = useSidebar();
  switch (overlay.kind) {
    case "bot-team":
    case "group-team":
      return <TeamOfMember {...overlay} onClose={onClose} />;
    case "archive-bot":
      return <BotQuestion action="archive" botId={overlay.botId} onClose={onClose} />;
    case "delete-bot":
      return <BotQuestion action="delete" botId={overlay.botId} onClose={onClose} />;
    case "delete-group":
      return <GroupQuestion groupId={overlay.groupId} onClose={onClose} />;
    case "archive-team":
      return <TeamQuestion team={overlay.team} onClose={onClose} />;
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

function TeamOfMember({ onClose, at, ...member }: OverlayOf<"bot-team" | "group-team"> & Closable) {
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
  return <TeamPicker at={at} current={current} onPick={move} onClose={onClose} />;
}
