import { ArrowDown, ArrowUp, MailOpen, Settings2 } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { ThreadFolder } from "@/lib/records/bot";
import { FloatingMenu, MenuItem } from "@/ui";
import { closingFirst, type OpenMenu } from "../rows/use-row-menu";

export interface FolderMenuProps extends OpenMenu {
  readonly folder: ThreadFolder;
  readonly canMarkRead: boolean;
  readonly canMoveUp: boolean;
  readonly canMoveDown: boolean;
  readonly onEdit: () => void;
  readonly onMarkRead: () => void;
  /** An offset of -1 moves up, 1 moves down. */
  readonly onMove: (offset: number) => void;
}

export function FolderMenu({
  folder,
  canMarkRead,
  canMoveUp,
  canMoveDown,
  onEdit,
  onMarkRead,
  onMove,
  onClose,
  ...place
}: FolderMenuProps) {
  const choose = closingFirst(onClose);
  return (
    <FloatingMenu
      {...place}
      data-thread-overlay
      label={translate("folder.actions", { name: folder.name })}
      width={240}
      onClose={onClose}
    >
      <MenuItem compact icon={<Settings2 />} title={translate("folder.settings")} onClick={choose(onEdit)} />
      <MenuItem
        compact
        icon={<MailOpen />}
        title={translate("folder.markRead")}
        disabled={!canMarkRead}
        onClick={choose(onMarkRead)}
      />
      <MenuItem
        compact
        icon={<ArrowUp />}
        title={translate("folder.moveUp")}
        disabled={!canMoveUp}
        onClick={choose(() => onMove(-1))}
      />
      <MenuItem
        compact
        icon={<ArrowDown />}
        title={translate("folder.moveDown")}
        disabled={!canMoveDown}
        onClick={choose(() => onMove(1))}
      />
    </FloatingMenu>
  );
}
