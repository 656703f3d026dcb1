import type { RoomSummary } from "@shared/rooms/cloud-rooms";
import { useEffect, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { Button, Dialog, ErrorLine, type MenuPoint, Spinner } from "@/ui";
import { contextMenuHandlers } from "@/ui/use-row-menu";
import { cloudRooms, useCloudRoomsStore } from "../client/store";
import { deleteRoom, setRoomArchived } from "../room-list/room-changes";
import { RoomConfirmation } from "../room-list/room-confirmation";
import { useRoomMenu } from "../room-list/use-room-menu";

/** The archived rooms, to restore or to delete. */
export function ArchivedRoomsPanel({ onClose }: { readonly onClose: () => void }) {
  const rooms = useCloudRoomsStore(({ archived }) => archived);
  /** The first request has ended, perhaps in a failure. */
  const [isLoaded, setLoaded] = useState(false);
  const [changingId, setChangingId] = useState<string>();
  const [deleting, setDeleting] = useState<RoomSummary>();
  const [unarchiving, removing] = [
    useAction(translate("rooms.unarchiveFailed")),
    useAction(translate("rooms.deleteFailed")),
  ];
  const menu = useRoomMenu();
  const isBusy = unarchiving.isRunning || removing.isRunning;
  useEffect(() => {
    void cloudRooms.refreshArchived().then(() => setLoaded(true));
  }, []);
  return (
    <Dialog
      title={translate("rooms.archivedTitle")}
      description={translate("rooms.archivedDescription")}
      onClose={onClose}
    >
      <ErrorLine text={unarchiving.error || removing.error} />
      {!rooms && isLoaded && <ErrorLine text={translate("rooms.loadError")} />}
      {!rooms && !isLoaded && <Spinner label={translate("rooms.loadingOlder")} className="mx-auto my-6 block" />}
      {rooms?.length === 0 && isLoaded && <p className="text-ink-secondary">{translate("rooms.noArchived")}</p>}
      <ul className="-mx-2">
        {rooms?.map((room) => (
          <ArchivedRow
            key={room.room_id}
            room={room}
            isDisabled={isBusy}
            isChanging={isBusy && changingId === room.room_id}
            onUnarchive={() => {
              setChangingId(room.room_id);
              void unarchiving.run(() => setRoomArchived(room, false));
            }}
            onDelete={() => setDeleting(room)}
            onMenu={(at) => menu.openMenu(room, at)}
          />
        ))}
      </ul>
      {menu.element}
      {deleting && (
        <RoomConfirmation
          question="delete"
          room={deleting}
          onCancel={() => setDeleting(undefined)}
          onArchive={() => {}}
          onDelete={() => {
            setDeleting(undefined);
            setChangingId(deleting.room_id);
            void removing.run(() => deleteRoom(deleting));
          }}
        />
      )}
    </Dialog>
  );
}

interface ArchivedRowProps {
  readonly room: RoomSummary;
  readonly isDisabled: boolean;
  readonly isChanging: boolean;
  readonly onUnarchive: () => void;
  readonly onDelete: () => void;
  readonly onMenu: (at: MenuPoint) => void;
}

function ArchivedRow({ room, isDisabled, isChanging, onUnarchive, onDelete, onMenu }: ArchivedRowProps) {
  return (
    <li
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard opens the row's context menu
      tabIndex={0}
      className="flex min-h-12 items-center gap-2 rounded-md px-2 py-1 -outline-offset-2 hover:bg-raised/60"
      {...contextMenuHandlers(onMenu)}
    >
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{room.name}</span>
        <span className="block truncate text-ink-secondary text-sm">
          {[room.project_name, room.topic].filter(Boolean).join(" · ")}
        </span>
      </span>
      <Button disabled={isDisabled && !isChanging} busy={isChanging} onClick={onUnarchive}>
        {translate("rooms.unarchive")}
      </Button>
      <Button variant="plain" disabled={isDisabled} onClick={onDelete}>
        {translate("rooms.delete")}
      </Button>
    </li>
  );
}
