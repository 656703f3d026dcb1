import { reasonOf } from "@shared/errors/reason";
import type { RoomSummary } from "@shared/rooms/cloud-rooms";
import { Archive, ArchiveRestore, Bell, BellOff, ExternalLink, Pencil, Pin, PinOff, Trash2 } from "lucide-react";
import { type ReactNode, useState } from "react";
import { isNativeShell } from "@/lib/bridge/bridge";
import { type MessageKey, translate } from "@/lib/language/translate";
import { showError } from "@/lib/notices/notices";
import { requestNotificationPermission } from "@/lib/notifications/thread-notifications";
import { haptic } from "@/lib/phone/haptic";
import { phoneNav } from "@/lib/phone/phone-nav";
import { useDispatch } from "@/store";
import { BottomSheet, ListRow, MenuItem, type MenuPoint, MenuSection, MenuSeparator, PointPopoverMenu } from "@/ui";
import {
  isRoomPinned,
  type RoomNotifyMode,
  roomNotifyMode,
  setRoomNotifyMode,
  toggleRoomPin,
  updateRoomPrefs,
  useRoomPrefs,
} from "../client/preferences";
import { cloudRooms } from "../client/store";
import { RenameRoomDialog } from "./rename-room-dialog";
import { deleteRoom, roomActionOptions, setRoomArchived } from "./room-changes";
import { RoomConfirmation } from "./room-confirmation";
import { useOpenCloudRoom } from "./use-open-room";

type Shown =
  | { readonly kind: "menu"; readonly room: RoomSummary; readonly at: MenuPoint }
  | { readonly kind: "sheet" | "rename" | "archive" | "delete"; readonly room: RoomSummary };

/** The menu of the rooms in a list. Render `element` once, outside the list's rows. */
export function useRoomMenu(): {
  readonly openMenu: (room: RoomSummary, at: MenuPoint) => void;
  /** Opens the room's menu as a bottom sheet, for the phone layout. */
  readonly openSheet: (room: RoomSummary) => void;
  readonly element: ReactNode;
} {
  const dispatch = useDispatch();
  const [shown, setShown] = useState<Shown>();
  const close = () => setShown(undefined);

  async function closeMenuAndAwait({ name }: RoomSummary, work: Promise<void>, failure: MessageKey) {
    close();
    const { title, fallbackError } = roomActionOptions(name, failure);
    await work.catch((error) => showError(reasonOf(error) || fallbackError, { title }));
  }
  /** Closes an archived or deleted room if it is on screen. */
  function closeIfOpen({ room_id }: RoomSummary) {
    if (room_id !== cloudRooms.getState().viewing) return;
    dispatch({ type: "showChat" });
    phoneNav.openHome();
  }
  const archiveAndClose = (room: RoomSummary) =>
    closeMenuAndAwait(
      room,
      setRoomArchived(room, true).then(() => closeIfOpen(room)),
      "rooms.archiveFailed",
    );
  const deleteAndClose = (room: RoomSummary) =>
    closeMenuAndAwait(
      room,
      deleteRoom(room).then(() => closeIfOpen(room)),
      "rooms.deleteFailed",
    );
  const unarchive = (room: RoomSummary) =>
    closeMenuAndAwait(room, setRoomArchived(room, false), "rooms.unarchiveFailed");

  return {
    openMenu: (room, at) => setShown({ kind: "menu", room, at }),
    openSheet(room) {
      haptic("medium");
      setShown({ kind: "sheet", room });
    },
    element: shown && renderShown(shown),
  };

  function renderShown(shown: Shown): ReactNode {
    const { room } = shown;
    const actions = {
      room,
      onAsk: (kind: "rename" | "archive" | "delete") => setShown({ kind, room }),
      onUnarchive: unarchive,
    };
    switch (shown.kind) {
      case "menu":
        return (
          <PointPopoverMenu
            at={shown.at}
            data-room-menu
            label={translate("rooms.roomMenu")}
            width={232}
            onClose={close}
          >
            <RoomActions {...actions} onClose={close} />
          </PointPopoverMenu>
        );
      case "sheet":
        return (
          <BottomSheet open title={`#${room.name}`} onClose={close}>
            <RoomActions {...actions} isSheet onClose={close} />
          </BottomSheet>
        );
      case "rename":
        return <RenameRoomDialog room={room} onClose={close} />;
      default:
        return (
          <RoomConfirmation
            question={shown.kind}
            room={room}
            onCancel={close}
            onArchive={() => archiveAndClose(room)}
            onDelete={() => deleteAndClose(room)}
          />
        );
    }
  }
}

interface RoomActionsProps {
  readonly room: RoomSummary;
  /** Renders touch-sized rows, for the phone layout. */
  readonly isSheet?: boolean;
  readonly onClose: () => void;
  readonly onAsk: (kind: "rename" | "archive" | "delete") => void;
  readonly onUnarchive: (room: RoomSummary) => void;
}

function RoomActions({ room, isSheet = false, onClose, onAsk, onUnarchive }: RoomActionsProps) {
  const open = useOpenCloudRoom();
  const { room_id: roomId, archived_at } = room;
  const Item = isSheet ? SheetItem : CommandItem;
  return (
    <>
      <Item
        icon={<ExternalLink />}
        title={translate("rooms.open")}
        onClick={() => {
          onClose();
          cloudRooms.closeDialog();
          open(room);
        }}
      />
      {!archived_at && (
        <>
          <Item icon={<Pencil />} title={translate("rooms.renameRoom")} onClick={() => onAsk("rename")} />
          <RoomDeviceSettings roomId={roomId} isSheet={isSheet} onClose={onClose} />
        </>
      )}
      <MenuSeparator />
      {archived_at ? (
        <Item icon={<ArchiveRestore />} title={translate("rooms.unarchive")} onClick={() => onUnarchive(room)} />
      ) : (
        <Item icon={<Archive />} title={translate("rooms.archive")} onClick={() => onAsk("archive")} />
      )}
      <Item danger icon={<Trash2 />} title={translate("rooms.deleteRoom")} onClick={() => onAsk("delete")} />
    </>
  );
}

interface RoomDeviceSettingsProps {
  readonly roomId: string;
  readonly isSheet?: boolean;
  /** Shows an explanation with each notification choice. */
  readonly hasDetails?: boolean;
  readonly onClose: () => void;
}

const NOTIFY_CHOICES = [
  { mode: "mentions", title: "rooms.notifyMentions", detail: "rooms.notifyMentionsDetail", icon: <Bell /> },
  { mode: "off", title: "rooms.notifyOff", detail: undefined, icon: <BellOff /> },
] as const;

/** The menu items for the settings of a room that stay on this device. */
export function RoomDeviceSettings({ roomId, isSheet = false, hasDetails = false, onClose }: RoomDeviceSettingsProps) {
  const prefs = useRoomPrefs();
  const isPinned = isRoomPinned(prefs, roomId);
  const canNotify = globalThis.Notification?.permission === "granted";
  const notifyMode = canNotify ? roomNotifyMode(prefs, roomId) : "off";
  const Item = isSheet ? SheetItem : CommandItem;
  async function choose(mode: RoomNotifyMode) {
    onClose();
    updateRoomPrefs((before) => setRoomNotifyMode(before, roomId, mode));
    if (mode === "off" || canNotify) return;
    if ((await requestNotificationPermission()) === "denied") showError(translate("rooms.notifyBlocked"));
  }
  return (
    <>
      <Item
        icon={isPinned ? <PinOff /> : <Pin />}
        title={translate(isPinned ? "rooms.unpinRoom" : "rooms.pinRoom")}
        onClick={() => {
          onClose();
          updateRoomPrefs((before) => toggleRoomPin(before, roomId));
        }}
      />
      {/* The phone apps get push notifications, which these choices do not affect. */}
      {!isNativeShell() && (
        <MenuSection title={translate("rooms.notifications")}>
          {NOTIFY_CHOICES.map(({ mode, title, detail, icon }) => (
            <Item
              key={mode}
              isChoice
              icon={icon}
              title={translate(title)}
              detail={hasDetails && detail ? translate(detail) : undefined}
              selected={notifyMode === mode}
              onClick={() => void choose(mode)}
            />
          ))}
        </MenuSection>
      )}
    </>
  );
}

interface ItemProps {
  readonly icon: ReactNode;
  readonly title: string;
  readonly detail?: string;
  readonly isChoice?: boolean;
  readonly selected?: boolean;
  readonly danger?: boolean;
  readonly onClick: () => void;
}

function CommandItem({ isChoice, ...item }: ItemProps) {
  return <MenuItem compact wrap role={isChoice ? "menuitemradio" : "menuitem"} {...item} />;
}

function SheetItem({ icon, title, selected, danger, onClick }: ItemProps) {
  return (
    <ListRow
      icon={icon}
      label={<span className={danger ? "text-danger" : undefined}>{title}</span>}
      active={selected}
      onClick={onClick}
    />
  );
}
