import type { RoomSummary } from "@shared/rooms/cloud-rooms";
import { Archive, ChevronDown, ChevronRight, Pin, Plus } from "lucide-react";
import { type ReactNode, useEffect, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useLatestValue } from "@/lib/loading/latest-value";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";
import { foldText } from "@/lib/text/fold-text";
import { useAppStore } from "@/store";
import { Badge, BotAvatarGroup, IconButton, type MenuPoint, useLongPress } from "@/ui";
import { classNames } from "@/ui/class-names";
import { contextMenuHandlers } from "@/ui/use-row-menu";
import { splitPinnedRooms, useRoomPrefs } from "../client/preferences";
import { formatBadgeCount, sortRoomsByName, totalRoomUnread } from "../client/room-lists";
import { archivedRooms, cloudRooms, useCloudRoomsStore } from "../client/store";
import { type RoomBot, roomMemberBots, useRoomBots } from "../people/room-bots";
import { useOpenCloudRoom } from "./use-open-room";
import { useRoomMenu } from "./use-room-menu";

export interface RoomsListProps {
  readonly density: "comfortable" | "compact" | "icons" | "phone";
  /** Lists only the rooms whose name, bot or topic contains the text. */
  readonly query: string;
}

const ROOMS_COLLAPSED_KEY = "orvanebot.cloudRooms.collapsed";

export function RoomsList({ density, query }: RoomsListProps) {
  const { rooms, pinned, rest, unread, archivedCount } = useSidebarRooms(query);
  const bots = useRoomBots();
  const openRoomId = useAppStore(({ activeView, cloudRoom }) =>
    activeView === "room" ? cloudRoom?.roomId : undefined,
  );
  const [isCollapsed, setCollapsed] = useState(() => readStoredText(ROOMS_COLLAPSED_KEY) === "1");
  const open = useOpenCloudRoom();
  const menu = useRoomMenu();
  if (query.trim() && rooms.length === 0) return null;

  const isPhone = density === "phone";
  const rowProps = (room: RoomSummary, isPinned = false) => ({
    key: room.room_id,
    room,
    isPinned,
    bots: roomMemberBots(room, bots),
    isOpen: room.room_id === openRoomId,
    onOpen: () => open(room),
    onMenu: (at: MenuPoint) => (isPhone ? menu.openSheet(room) : menu.openMenu(room, at)),
  });
  if (density === "icons") {
    return (
      <section aria-label={translate("rooms.title")}>
        <ul className="grid justify-items-center gap-1 pb-1">
          {rooms.map((room) => {
            const { key, ...tile } = rowProps(room);
            return <RoomTile key={key} {...tile} />;
          })}
        </ul>
        {menu.element}
      </section>
    );
  }
  function toggleList() {
    setCollapsed(!isCollapsed);
    writeStoredText(ROOMS_COLLAPSED_KEY, isCollapsed ? "0" : "1");
  }
  const renderRows = (listed: readonly RoomSummary[], isPinned: boolean) =>
    listed.map((room) => {
      const { key, ...line } = rowProps(room, isPinned);
      return isPhone ? <PhoneRoomRow key={key} {...line} /> : <RoomRow key={key} {...line} density={density} />;
    });
  const isFolded = isCollapsed && !isPhone;
  return (
    <section aria-label={translate("rooms.title")} className="relative mt-1.5 first:mt-0">
      <div className="group/row relative flex items-center rounded-sm transition-colors not-phone:hover:bg-raised/60">
        <h3 className="min-w-0 flex-1">
          {isPhone ? (
            <span className={HEADING}>
              {translate("rooms.title")}
              <UnreadCountBadge count={unread} className="ms-auto" />
            </span>
          ) : (
            <button
              type="button"
              aria-expanded={!isFolded}
              className={classNames(HEADING, "-outline-offset-2 rounded-sm")}
              onClick={toggleList}
            >
              {translate("rooms.title")}
              {isFolded ? (
                <ChevronRight className="size-3 text-ink-tertiary" />
              ) : (
                <ChevronDown className="size-3 text-ink-tertiary" />
              )}
              <UnreadCountBadge count={unread} className="ms-auto" />
            </button>
          )}
        </h3>
        {!isPhone && (
          <IconButton
            icon={<Plus className="size-3.5" />}
            label={translate("rooms.addRooms")}
            className="size-6! opacity-0 focus-visible:opacity-100 group-hover/row:opacity-100 pointer-coarse:opacity-100"
            onClick={openBrowseDialog}
          />
        )}
      </div>
      {!isFolded && (
        <ul>
          {pinned.length > 0 && !isPhone && (
            <li className="flex h-6 items-center gap-1.5 px-2.5 text-ink-secondary text-xs">
              <Pin className="size-3 text-ink-tertiary" />
              {translate("rooms.pinned")}
            </li>
          )}
          {renderRows(pinned, true)}
          {pinned.length > 0 && rest.length > 0 && !isPhone && (
            <li aria-hidden="true" className="mx-2.5 my-1 border-t" />
          )}
          {renderRows(rest, false)}
          <CommandRow icon={<Plus />} density={density} onClick={openBrowseDialog}>
            {translate("rooms.addRooms")}
          </CommandRow>
          {archivedCount > 0 && (
            <CommandRow
              icon={<Archive />}
              density={density}
              onClick={() => cloudRooms.openDialog({ mode: "archived" })}
            >
              {translate("rooms.archivedRooms", { count: archivedCount })}
            </CommandRow>
          )}
        </ul>
      )}
      {menu.element}
    </section>
  );
}

const HEADING =
  "flex h-control w-full min-w-0 items-center gap-1 px-2.5 font-medium text-ink-secondary text-xs phone:h-9 phone:items-end phone:px-5 phone:pb-1.5";

const openBrowseDialog = () => cloudRooms.openDialog({ mode: "browse" });

function useSidebarRooms(query: string) {
  const all = useCloudRoomsStore(({ rooms }) => rooms);
  const archived = useLatestValue(archivedRooms).value?.rooms;
  const prefs = useRoomPrefs();
  useEffect(() => void cloudRooms.refreshArchived(), []);
  const wanted = foldText(query.trim());
  const matchesQuery = ({ name, project_name, topic }: RoomSummary) =>
    foldText(`${name}\n${project_name}\n${topic ?? ""}`).includes(wanted);
  const { pinned, rest } = splitPinnedRooms(sortRoomsByName(all.filter(matchesQuery)), prefs);
  return {
    rooms: [...pinned, ...rest],
    pinned,
    rest,
    unread: totalRoomUnread(all),
    archivedCount: wanted ? 0 : (archived?.length ?? 0),
  };
}

function UnreadCountBadge({ count, className }: { readonly count: number; readonly className?: string }) {
  if (count <= 0) return null;
  return (
    <Badge tone="danger" solid label={translate("rooms.unreadAria", { count })} className={className}>
      {formatBadgeCount(count)}
    </Badge>
  );
}

interface RoomRowProps {
  readonly room: RoomSummary;
  readonly bots: readonly RoomBot[];
  readonly isPinned: boolean;
  readonly isOpen: boolean;
  readonly onOpen: () => void;
  readonly onMenu: (at: MenuPoint) => void;
}

function RoomTile({ room: { name, unread }, bots, isOpen, onOpen, onMenu }: RoomRowProps) {
  return (
    <li>
      <button
        type="button"
        aria-label={name}
        title={name}
        aria-current={isOpen || undefined}
        className={classNames(
          "relative grid h-14.5 w-15 place-items-center rounded-lg transition-colors",
          isOpen ? "bg-raised" : "hover:bg-raised/60",
        )}
        onClick={onOpen}
        {...contextMenuHandlers(onMenu)}
      >
        <BotAvatarGroup bots={bots} slot="icons" />
        <UnreadCountBadge count={unread} className="absolute top-0.5 right-0.5" />
      </button>
    </li>
  );
}

function RoomRow(props: RoomRowProps & { readonly density: "comfortable" | "compact" }) {
  const { room, bots, isOpen, density, onOpen, onMenu } = props;
  const { name, project_name, topic, unread } = room;
  return (
    <li>
      <button
        type="button"
        title={`${project_name} · ${name}${topic ? ` — ${topic}` : ""}`}
        aria-current={isOpen || undefined}
        className={classNames(
          "-outline-offset-2 flex w-full items-center gap-2.75 rounded-md px-2.5 text-start transition-colors",
          isOpen ? "bg-raised" : "hover:bg-raised/60",
          density === "compact" ? "min-h-10.5" : "min-h-12.5 py-1.5",
        )}
        onClick={onOpen}
        {...contextMenuHandlers(onMenu)}
      >
        <BotAvatarGroup bots={bots} slot={density} />
        <span className="min-w-0 flex-1">
          <span className={classNames("block truncate", unread > 0 || isOpen ? "font-semibold" : "font-medium")}>
            {name}
          </span>
          <span className="block truncate text-ink-secondary text-sm">{topic || project_name}</span>
        </span>
        <UnreadCountBadge count={unread} />
      </button>
    </li>
  );
}

function PhoneRoomRow({ room, bots, isPinned, isOpen, onOpen, onMenu }: RoomRowProps) {
  const { name, project_name, topic, unread } = room;
  const press = useLongPress(() => onMenu({ x: 0, y: 0 }));
  return (
    <li>
      <button
        type="button"
        aria-current={isOpen || undefined}
        className="-outline-offset-2 flex min-h-18 w-full select-none items-center gap-3.5 px-5 py-2 text-start active:bg-raised"
        {...press.handlers}
        onClick={() => {
          if (!press.consumedClick()) onOpen();
        }}
      >
        <BotAvatarGroup bots={bots} slot="phone" />
        <span className="min-w-0 flex-1">
          <span className="flex items-center gap-1.5">
            {isPinned && (
              <Pin role="img" aria-label={translate("rooms.pinned")} className="size-3.5 text-ink-tertiary" />
            )}
            <span className={classNames("truncate text-lg", unread > 0 ? "font-semibold" : "font-medium")}>{name}</span>
          </span>
          <span className="block truncate text-ink-secondary text-sm">
            {[project_name, topic].filter(Boolean).join(" · ")}
          </span>
        </span>
        <UnreadCountBadge count={unread} />
      </button>
    </li>
  );
}

/** The width of the icon cells, by density. It equals the width of the avatars in the rows above. */
const ICON_CELLS = { comfortable: "w-8", compact: "w-7", phone: "w-12.5" } as const;

interface CommandRowProps {
  readonly icon: ReactNode;
  readonly density: keyof typeof ICON_CELLS;
  readonly onClick: () => void;
  readonly children: ReactNode;
}

function CommandRow({ icon, density, onClick, children }: CommandRowProps) {
  return (
    <li>
      <button
        type="button"
        className="-outline-offset-2 flex h-9 w-full items-center gap-2.75 rounded-md px-2.5 text-ink-secondary transition-colors hover:bg-raised/60 hover:text-ink phone:h-12 phone:gap-3.5 phone:px-5"
        onClick={onClick}
      >
        <span className={classNames("grid flex-none place-items-center", ICON_CELLS[density])}>{icon}</span>
        {children}
      </button>
    </li>
  );
}
