import { ChevronLeft, Plus, Search } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { GroupThreadSwitcher, ShareMenu } from "@/chat";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { shortcutLabel } from "@/lib/keyboard/shortcuts";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { phoneNav } from "@/lib/phone/phone-nav";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { BotAvatar } from "@/mascot";
import { ConversationHeader, IconButton, StatusTag, Tooltip } from "@/ui";
import { classNames } from "@/ui/class-names";
import { GroupMembersDialog } from "./members/members-dialog";
import { GroupResponderSelect } from "./members/responder-select";
import { PhoneGroupMenu } from "./phone/phone-group-menu";

export interface GroupHeaderProps {
  readonly group: Group;
  readonly members: readonly Bot[];
  readonly isSettingUp: boolean;
  readonly isFindOpen: boolean;
  readonly onFind: () => void;
}

/** The name of a group chat, its thread controls and its members. */
export function GroupHeader({ group, members, isSettingUp, isFindOpen, onFind }: GroupHeaderProps) {
  const isPhone = useIsPhoneLayout();
  const isOlder = useCloudRoomsEnabled();
  const isDirect = group.dm === true;
  const hasThreadControls = !isSettingUp && !isDirect && !isOlder;
  return (
    <ConversationHeader
      controls={
        <>
          {!isPhone && (
            <>
              <IconButton
                icon={<Search />}
                label={translate("chat.find")}
                hint={translate("chat.findShortcut", { keys: shortcutLabel("find-conversation") ?? "" })}
                pressed={isFindOpen}
                // Keep the focus off this button. Otherwise, a space in the user's next words would reopen the find
                // bar.
                onMouseDown={(event) => event.preventDefault()}
                onClick={onFind}
              />
              <ShareMenu
                partialThreadId={group.hasMore ? group.threadId : undefined}
                title={group.name}
                messages={group.messages ?? []}
                isGroup
              />
            </>
          )}
          {!isPhone && hasThreadControls && !isRemoteClient() && (
            <div className="contents @max-[40rem]:hidden">
              <GroupResponderSelect group={group} members={members} />
            </div>
          )}
          {isPhone && !isSettingUp && !isOlder && <PhoneGroupMenu group={group} onFind={onFind} />}
          <Members group={group} members={members} isFixed={isDirect || isOlder || isRemoteClient()} />
        </>
      }
    >
      {isPhone && <IconButton icon={<ChevronLeft />} label={translate("phone.back")} onClick={phoneNav.openHome} />}
      <h1 dir="auto" className="truncate font-semibold">
        {group.name}
      </h1>
      {!isPhone && hasThreadControls && <GroupThreadSwitcher group={group} />}
      {isOlder && <StatusTag>{translate("rooms.olderRoom")}</StatusTag>}
    </ConversationHeader>
  );
}

interface MembersProps extends Pick<GroupHeaderProps, "group" | "members"> {
  readonly isFixed: boolean;
}

const MAX_FACES = 4;

/** Some members' avatars. Unless `isFixed` is set, they are a button that opens the dialog for changing the members. */
function Members({ group, members, isFixed }: MembersProps) {
  const [isOpen, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const busy = members.findIndex(({ id }) => id === group.busyBotId);
  const shown = busy < MAX_FACES ? members.slice(0, MAX_FACES) : [...members.slice(0, MAX_FACES - 1), members[busy]];
  const faces = (
    <>
      {shown.map((bot) => bot && <MemberFace key={bot.id} bot={bot} isBusy={bot.id === group.busyBotId} />)}
      {members.length > MAX_FACES && (
        <span className="fact px-2 text-ink-secondary">+{members.length - MAX_FACES}</span>
      )}
    </>
  );
  if (isFixed) return <span className="flex items-center -space-x-1 px-1.5">{faces}</span>;
  const label =
    members.length === 1
      ? translate("room.members.ariaOne")
      : translate("room.members.ariaMany", { count: members.length });
  return (
    <>
      <Tooltip text={translate("room.members.manage")}>
        <button
          ref={button}
          type="button"
          aria-label={label}
          aria-haspopup="dialog"
          className="ml-1 flex h-8 items-center -space-x-1 rounded-full px-1.5 transition-colors hover:bg-raised phone:h-11"
          onClick={() => setOpen(true)}
        >
          {faces}
          <span className="z-1 grid size-5.5 place-items-center rounded-full border border-control border-dashed bg-app text-ink-secondary">
            <Plus className="size-3" />
          </span>
        </button>
      </Tooltip>
      {isOpen && <GroupMembersDialog group={group} onClose={() => setOpen(false)} />}
    </>
  );
}

function MemberFace({ bot, isBusy }: { readonly bot: Bot; readonly isBusy: boolean }): ReactNode {
  return (
    <span
      title={isBusy ? `${bot.name} — working…` : bot.name}
      className={classNames("relative rounded-full", isBusy && "z-1 ring-2 ring-accent")}
    >
      <BotAvatar bot={bot} size={24} state={bot.mascotExpression ?? "happy"} animated={false} label="" />
      {isBusy && <i className="absolute right-0 bottom-0 size-1.75 rounded-full bg-accent ring-2 ring-app" />}
    </span>
  );
}
