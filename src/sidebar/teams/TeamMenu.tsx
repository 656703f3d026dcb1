import { Archive, Pencil, Trash2 } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { FloatingMenu, MenuItem } from "@/ui";
import type { MenuPlace } from "../rows/use-row-menu";
import { useSidebar } from "../sidebar-context";

export interface TeamMenuProps extends MenuPlace {
  readonly team: string;
  /** Somebody that can be seen is in it. */
  readonly isOccupied: boolean;
  /** Why it cannot be archived. */
  readonly archiveObstacle: string | undefined;
  readonly onDelete: () => void;
  readonly onClose: () => void;
}

export function TeamMenu({ team, isOccupied, archiveObstacle, onDelete, onClose, ...place }: TeamMenuProps) {
  const { open } = useSidebar();
  return (
    <FloatingMenu {...place} label={translate("sidebar.section.menu", { name: team })} width={260} onClose={onClose}>
      <MenuItem
        compact
        icon={<Pencil />}
        title={translate("sidebar.section.rename")}
        onClick={() => open({ kind: "rename-team", team })}
      />
      <MenuItem
        compact
        icon={<Trash2 />}
        title={translate("sidebar.section.delete")}
        detail={isOccupied && translate("sidebar.section.deleteKeeps")}
        onClick={() => {
          onClose();
          onDelete();
        }}
      />
      {isOccupied && (
        <MenuItem
          compact
          danger
          icon={<Archive />}
          title={translate("sidebar.section.archiveTeam")}
          hint={archiveObstacle}
          disabled={archiveObstacle !== undefined}
          onClick={() => open({ kind: "archive-team", team })}
        />
      )}
    </FloatingMenu>
  );
}
