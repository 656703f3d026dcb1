import type { CloudRoom } from "@shared/rooms/cloud-rooms";
import { Archive } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { ModalShell } from "@/ui";

export interface RoomConfirmationProps {
  readonly question: "archive" | "delete";
  readonly room: Pick<CloudRoom, "name" | "last_seq" | "archived_at">;
  readonly onCancel: () => void;
  readonly onArchive: () => void;
  readonly onDelete: () => void;
}

/** Asks before a room is archived or deleted for everyone. */
export function RoomConfirmation({ question, room, onCancel, onArchive, onDelete }: RoomConfirmationProps) {
  const { name, last_seq, archived_at } = room;
  if (question === "archive") {
    return (
      <ModalShell
        open
        tone="neutral"
        icon={<Archive className="size-5" />}
        title={translate("rooms.archiveTitle", { name })}
        body={translate("rooms.archiveBody")}
        confirmLabel={translate("rooms.archive")}
        onCancel={onCancel}
        onConfirm={onArchive}
      />
    );
  }
  return (
    <ModalShell
      open
      title={translate("rooms.deleteTitle", { name })}
      body={deletionEffect(last_seq)}
      confirmLabel={translate("rooms.delete")}
      secondaryLabel={archived_at ? undefined : translate("rooms.archiveInstead")}
      onCancel={onCancel}
      onConfirm={onDelete}
      onSecondary={onArchive}
    />
  );
}

function deletionEffect(messageCount: number): string {
  if (messageCount <= 0) return translate("rooms.deleteBodyEmpty");
  return messageCount === 1 ? translate("rooms.deleteBodyOne") : translate("rooms.deleteBody", { count: messageCount });
}
