import { Archive, ArchiveRestore, MessageSquareText, Pencil, Trash2 } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { MenuItem, MenuSeparator } from "@/ui";
import { closeMenuBefore } from "@/ui/use-row-menu";
import { RoomDeviceSettings } from "../room-list/use-room-menu";
import type { RoomControls } from "./room-controls";

export interface RoomHeaderMenuProps {
  readonly controls: RoomControls;
  readonly onClose: () => void;
  readonly onEdit: (part: "name" | "topic") => void;
  readonly onAsk: (question: "archive" | "delete") => void;
  readonly onUnarchive: () => void;
}

/** The menu that an open room offers to its members. */
export function RoomHeaderMenu({ controls, onClose, onEdit, onAsk, onUnarchive }: RoomHeaderMenuProps) {
  const { room, canPost } = controls;
  const choose = closeMenuBefore(onClose);
  const isArchived = room.archived_at !== null;
  return (
    <>
      {canPost && (
        <>
          <MenuItem
            compact
            icon={<Pencil />}
            title={translate("rooms.renameRoom")}
            onClick={choose(() => onEdit("name"))}
          />
          <MenuItem
            compact
            icon={<MessageSquareText />}
            title={translate("rooms.editTopic")}
            onClick={choose(() => onEdit("topic"))}
          />
        </>
      )}
      <RoomDeviceSettings hasDetails roomId={room.room_id} onClose={onClose} />
      {(canPost || isArchived) && (
        <>
          <MenuSeparator />
          {isArchived ? (
            <MenuItem
              compact
              icon={<ArchiveRestore />}
              title={translate("rooms.unarchive")}
              onClick={choose(onUnarchive)}
            />
          ) : (
            <MenuItem
              compact
              icon={<Archive />}
              title={translate("rooms.archive")}
              onClick={choose(() => onAsk("archive"))}
            />
          )}
          <MenuItem
            compact
            danger
            icon={<Trash2 />}
            title={translate("rooms.deleteRoom")}
            onClick={choose(() => onAsk("delete"))}
          />
        </>
      )}
    </>
  );
}
