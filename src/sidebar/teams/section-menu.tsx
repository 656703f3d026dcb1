import { Archive, Pencil, Share, Trash2 } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { reportOutcome } from "@/lib/notices/notices";
import { useAppStore, useStore } from "@/store";
import { deleteTeam } from "@/store/team-requests";
import { exportTeamFile } from "@/team-library";
import { FloatingMenu, MenuItem } from "@/ui";
import { closeMenuBefore, type OpenMenu } from "@/ui/use-row-menu";
import { archiveTeamBlockedReason } from "../archive/archivable-bot";
import { teamMembers } from "../archive/archive-bots";
import { useSidebar } from "../sidebar-context";

/** The menu of a team's section header. Deleting a team keeps its bots and group chats. */
export function SectionMenu({ team, ...menu }: OpenMenu & { readonly team: string }) {
  const store = useStore();
  const { open } = useSidebar();
  const { isOccupied, blockedReason } = useAppStore((state) => {
    const { bots, groups } = teamMembers(state, team);
    return { isOccupied: bots.length + groups.length > 0, blockedReason: archiveTeamBlockedReason(state.bots, team) };
  });
  const choose = closeMenuBefore(menu.onClose);
  return (
    <FloatingMenu {...menu} label={translate("sidebar.section.menu", { name: team })} width={260}>
      <MenuItem
        compact
        icon={<Pencil />}
        title={translate("sidebar.section.rename")}
        onClick={choose(() => open({ kind: "rename-team", team }))}
      />
      {isOccupied && (
        <MenuItem
          compact
          wrap
          icon={<Share />}
          title="Share as a recipe"
          detail="A file anyone can add in Recipes → Import"
          onClick={choose(() => void exportTeamFile(team))}
        />
      )}
      <MenuItem
        compact
        wrap
        icon={<Trash2 />}
        title={translate("sidebar.section.delete")}
        detail={isOccupied && translate("sidebar.section.deleteKeeps")}
        onClick={choose(() => reportOutcome(deleteTeam(store, team).then(() => undefined)))}
      />
      {isOccupied && (
        <MenuItem
          compact
          danger
          icon={<Archive />}
          title={translate("sidebar.section.archiveTeam")}
          hint={blockedReason}
          disabled={blockedReason !== undefined}
          onClick={choose(() => open({ kind: "archive-team", team }))}
        />
      )}
    </FloatingMenu>
  );
}
