import type { RoomSummary } from "@shared/rooms/cloud-rooms";
import { useEffect, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useLatestValue } from "@/lib/loading/latest-value";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { Button, Dialog, ErrorLine, LoadingRows, type MenuPoint } from "@/ui";
import { LoadError, LoadedView } from "@/ui/loaded-view";
import { contextMenuHandlers } from "@/ui/use-row-menu";
import { archivedRooms, cloudRooms } from "../client/store";
import { deleteRoom, roomActionOptions, setRoomArchived } from "../room-list/room-changes";
import { RoomConfirmation } from "../room-list/room-confirmation";
import { useRoomMenu } from "../room-list/use-room-menu";

/** Lists the archived rooms, which the user can restore or delete. */
export function ArchivedRoomsPanel({ onClose }: { readonly onClose: () => void }) {
  const loaded = useLatestValue(archivedRooms);
  const change = useNamedAction();
  const [deleting, setDeleting] = useState<RoomSummary>();
  const menu = useRoomMenu();
  useEffect(() => void cloudRooms.refreshArchived(), []);
  return (
    <Dialog
      title={translate("rooms.archivedTitle")}
      description={translate("rooms.archivedDescription")}
      onClose={onClose}
    >
      <ErrorLine text={change.error} />
      <LoadedView
        of={{ loaded, reload: cloudRooms.refreshArchived }}
        loading={<LoadingRows label={translate("rooms.loadingOlder")} />}
      >
        {({ rooms, missing }) => (
          <>
            {missing.length > 0 && (
              <LoadError
                reason={`${missing.map(({ name }) => name).join(", ")}: ${translate("rooms.loadError")}`}
                onRetry={cloudRooms.refreshArchived}
              />
            )}
            {rooms.length + missing.length === 0 && (
              <p className="text-ink-secondary">{translate("rooms.noArchived")}</p>
            )}
            <ul className="-mx-2">
              {rooms.map((room) => (
                <ArchivedRow
                  key={room.room_id}
                  room={room}
                  isDisabled={change.running !== undefined}
                  isChanging={change.running === room.room_id}
                  onUnarchive={() =>
                    change.run(
                      room.room_id,
                      () => setRoomArchived(room, false),
                      undefined,
                      roomActionOptions(room.name, "rooms.unarchiveFailed"),
                    )
                  }
                  onDelete={() => setDeleting(room)}
                  onMenu={(at) => menu.openMenu(room, at)}
                />
              ))}
            </ul>
          </>
        )}
      </LoadedView>
      {menu.element}
      {deleting && (
        <RoomConfirmation
          question="delete"
          room={deleting}
          onCancel={() => setDeleting(undefined)}
          onArchive={() => {}}
          onDelete={() => {
            setDeleting(undefined);
            const { room_id, name } = deleting;
            void change.run(
              room_id,
              () => deleteRoom(deleting),
              undefined,
              roomActionOptions(name, "rooms.deleteFailed"),
            );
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
