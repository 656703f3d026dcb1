import { ArrowDown, ArrowUp, MailOpen, Settings2 } from "lucide-react";
import { useEffect, useRef } from "react";
import { translate } from "@/lib/language/translate";
import type { ThreadFolder } from "@/lib/records/bot";
import { FloatingMenu, MenuItem } from "@/ui";
import { closeMenuBefore, type OpenMenu } from "@/ui/use-row-menu";

export interface FolderMenuProps extends OpenMenu {
  readonly folder: ThreadFolder;
  readonly isSaving: boolean;
  readonly canMarkRead: boolean;
  readonly canMoveUp: boolean;
  readonly canMoveDown: boolean;
  readonly onEdit: () => void;
  /** Marks the folder's threads as read. Calls `onDone` only on success, so the menu stays open after a failure. */
  readonly onMarkRead: (onDone: () => void) => void;
  /** Moves the folder up (offset -1) or down (1). Calls `onDone` only on success. */
  readonly onMove: (offset: number, onDone: () => void) => void;
}

export function FolderMenu({
  folder,
  isSaving,
  canMarkRead,
  canMoveUp,
  canMoveDown,
  onEdit,
  onMarkRead,
  onMove,
  onClose,
  ...place
}: FolderMenuProps) {
  const choose = closeMenuBefore(onClose);
  const firstItem = useRef<HTMLButtonElement>(null);
  // Saving disables the chosen item, which would lose the focus.
  useEffect(() => {
    if (isSaving) firstItem.current?.focus();
  }, [isSaving]);
  return (
    <FloatingMenu
      {...place}
      data-thread-overlay
      label={translate("folder.actions", { name: folder.name })}
      aria-busy={isSaving}
      width={240}
      onClose={onClose}
    >
      <MenuItem
        ref={firstItem}
        compact
        icon={<Settings2 />}
        title={translate("folder.settings")}
        onClick={choose(onEdit)}
      />
      <MenuItem
        compact
        icon={<MailOpen />}
        title={translate("folder.markRead")}
        disabled={isSaving || !canMarkRead}
        onClick={() => onMarkRead(onClose)}
      />
      <MenuItem
        compact
        icon={<ArrowUp />}
        title={translate("folder.moveUp")}
        disabled={isSaving || !canMoveUp}
        onClick={() => onMove(-1, onClose)}
      />
      <MenuItem
        compact
        icon={<ArrowDown />}
        title={translate("folder.moveDown")}
        disabled={isSaving || !canMoveDown}
        onClick={() => onMove(1, onClose)}
      />
    </FloatingMenu>
  );
}
