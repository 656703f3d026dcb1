import { isGroupChatRoom } from "@shared/rooms/cloud-rooms";
import { ChevronLeft, ClipboardList, Ellipsis, Hash, Plus, Search } from "lucide-react";
import { type ReactNode, useState } from "react";
import { type MessageKey, translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { useAction } from "@/lib/local-api/use-action";
import { BotAvatar } from "@/mascot";
import {
  Banner,
  BotAvatarGroup,
  ConversationHeader,
  IconButton,
  PersonOrBotAvatar,
  PopoverMenu,
  Skeleton,
  Tooltip,
  usePopover,
} from "@/ui";
import { classNames } from "@/ui/class-names";
import type { RoomBot } from "../people/room-bots";
import { deleteRoom, roomActionOptions, setRoomArchived } from "../room-list/room-changes";
import { RoomConfirmation } from "../room-list/room-confirmation";
import type { RoomControls } from "./room-controls";
import { RoomHeaderMenu } from "./room-header-menu";
import { RoomNameForm, RoomTopicForm } from "./room-text-forms";

export interface RoomHeaderProps {
  /** The data and callbacks of the open room. Undefined while it loads. */
  readonly controls: RoomControls | undefined;
  readonly name: string;
  /** The bots whose avatars the header shows. */
  readonly bots: readonly RoomBot[];
  readonly isMember: boolean;
  readonly isSearchOpen: boolean;
  readonly areMembersOpen: boolean;
  readonly onSearch: () => void;
  readonly onMembers: () => void;
  /** Returns to the room list. Only used in the phone layout. */
  readonly onBack?: () => void;
}

/** A room's name and topic, which can be edited in place, its members and its menu. */
export function RoomHeader(props: RoomHeaderProps) {
  const { controls, name, bots, isMember, isSearchOpen, areMembersOpen, onSearch, onMembers, onBack } = props;
  const isPhone = useIsPhoneLayout();
  const menu = usePopover();
  const [editing, setEditing] = useState<"name" | "topic">();
  const [asking, setAsking] = useState<"archive" | "delete">();
  const change = useAction();
  const room = controls?.room;
  const isGroupChat = room !== undefined && isGroupChatRoom(room);
  const firstInstruction = isGroupChat && room.instructions?.trim().split("\n")[0];
  const form = controls && { controls, change, onClose: () => setEditing(undefined) };
  function leaveAfter(work: () => Promise<void>, failure: MessageKey) {
    setAsking(undefined);
    void change.run(work, controls?.onLeave, roomActionOptions(name, failure));
  }
  return (
    <>
      <ConversationHeader
        controls={
          <>
            <IconButton icon={<Search />} label={translate("rooms.search")} pressed={isSearchOpen} onClick={onSearch} />
            {controls && controls.room.members.length > 0 && (
              <MembersButton controls={controls} isOpen={areMembersOpen} onClick={onMembers} />
            )}
            {controls && isMember && (
              <>
                <IconButton icon={<Ellipsis />} label={translate("rooms.roomMenu")} {...menu.trigger} />
                <PopoverMenu label={translate("rooms.roomMenu")} align="end" width={264} {...menu.popover}>
                  <RoomHeaderMenu
                    controls={controls}
                    onClose={menu.close}
                    onEdit={(part) => {
                      change.clearError();
                      setEditing(part);
                    }}
                    onAsk={setAsking}
                    onUnarchive={() =>
                      change.run(
                        () => setRoomArchived(controls.id, false).then(controls.onChanged),
                        undefined,
                        roomActionOptions(name, "rooms.unarchiveFailed"),
                      )
                    }
                  />
                </PopoverMenu>
              </>
            )}
          </>
        }
      >
        {onBack && <IconButton icon={<ChevronLeft />} label={translate("phone.back")} onClick={onBack} />}
        <BotAvatarGroup bots={bots} slot="compact" />
        {!room && !name && <Skeleton className="h-4 w-36" />}
        {editing === "name" && form ? (
          <RoomNameForm {...form} />
        ) : (
          <h1 className="flex min-w-0 flex-none items-center gap-1 font-semibold max-md:shrink">
            {!isGroupChat && name && <Hash className="size-3.5 flex-none text-ink-tertiary" />}
            <span className="truncate">{name}</span>
          </h1>
        )}
        {editing === "topic" && form ? <RoomTopicForm {...form} /> : !editing && !isPhone && renderTopic()}
      </ConversationHeader>
      {change.error && (
        <div className="px-4 pt-2">
          <Banner onClose={change.clearError}>{change.error}</Banner>
        </div>
      )}
      {firstInstruction && (
        <button
          type="button"
          title={translate("room.bulletin.title")}
          className="flex h-9 flex-none items-center gap-2 border-b px-4 text-start text-ink-secondary text-sm -outline-offset-2 transition-colors hover:text-ink phone:h-11"
          onClick={areMembersOpen ? undefined : onMembers}
        >
          <ClipboardList className="size-3.5 flex-none text-ink-tertiary" />
          <span dir="auto" className="truncate">
            {firstInstruction}
          </span>
        </button>
      )}
      {controls && asking && (
        <RoomConfirmation
          question={asking}
          room={controls.room}
          onCancel={() => setAsking(undefined)}
          onArchive={() => leaveAfter(() => setRoomArchived(controls.id, true), "rooms.archiveFailed")}
          onDelete={() => leaveAfter(() => deleteRoom(controls.id), "rooms.deleteFailed")}
        />
      )}
    </>
  );

  function renderTopic(): ReactNode {
    if (!controls || isGroupChat) return null;
    const { topic, project_id } = controls.room;
    const botName = controls.participants.bots.find(({ id }) => id === project_id)?.name;
    const text = "min-w-0 truncate text-ink-secondary text-sm";
    return (
      <>
        {botName && <span className="flex-none rounded-sm bg-raised px-1.5 text-ink-secondary text-xs">{botName}</span>}
        {controls.canPost ? (
          <button
            type="button"
            title={translate("rooms.editTopic")}
            className={classNames(text, "rounded-xs hover:text-ink")}
            onClick={() => setEditing("topic")}
          >
            {topic || translate("rooms.addTopic")}
          </button>
        ) : (
          topic && <span className={text}>{topic}</span>
        )}
      </>
    );
  }
}

interface MembersButtonProps {
  readonly controls: RoomControls;
  readonly isOpen: boolean;
  readonly onClick: () => void;
}

const MAX_BOT_FACES = 4;
const MAX_FACES = 3;

function MembersButton({ controls: { room, participants }, isOpen, onClick }: MembersButtonProps) {
  const members = room.members.filter(({ deleted }) => !deleted);
  const count = members.length;
  const isGroupChat = isGroupChatRoom(room);
  const seats = members.filter(({ kind }) => kind === "session");
  const people = members.filter(({ kind }) => kind === "person");
  const faces = isGroupChat ? seats.slice(0, MAX_BOT_FACES) : [...people, ...seats].slice(0, MAX_FACES);
  return (
    <Tooltip text={translate("rooms.viewMembers")}>
      <button
        type="button"
        aria-label={translate(count === 1 ? "rooms.viewMembersCountOne" : "rooms.viewMembersCount", { count })}
        aria-pressed={isOpen}
        className="ml-1 flex h-8 items-center -space-x-1 rounded-full px-1.5 transition-colors hover:bg-raised aria-pressed:bg-raised phone:h-11"
        onClick={onClick}
      >
        {faces.map(({ member_id, kind, label, session_id }) => {
          const bot = participants.botOf(session_id);
          return bot ? (
            <BotAvatar key={member_id} bot={bot} size={24} state="happy" animated={false} label="" />
          ) : (
            <span key={member_id} className="rounded-full ring-2 ring-app">
              <PersonOrBotAvatar kind={kind} label={label} size={22} />
            </span>
          );
        })}
        {isGroupChat ? (
          <span className="z-1 grid size-5.5 place-items-center rounded-full border border-control border-dashed bg-app text-ink-secondary">
            <Plus className="size-3" />
          </span>
        ) : (
          <span className="fact ps-2.5 text-ink-secondary">{count}</span>
        )}
      </button>
    </Tooltip>
  );
}
