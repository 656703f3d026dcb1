import { memo } from "react";
import { translate } from "@/lib/language/translate";
import { phoneNav } from "@/lib/phone/phone-nav";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { type AppState, useDispatch } from "@/store";
import { useDerived } from "@/store/use-derived";
import { BotAvatarGroup } from "@/ui";
import { avatarBotOf } from "@/ui/bot-face";
import { classNames } from "@/ui/class-names";

/** A group chat on the home screen. A tap opens it. */
export const PhoneRoomRow = memo(function PhoneRoomRow({ groupId }: { readonly groupId: string }) {
  const dispatch = useDispatch();
  const isOlder = useCloudRoomsEnabled();
  const row = useDerived((state) => rowData(state, groupId));
  if (!row) return null;
  const { name, members, memberCount: count, isWorking, isUnread } = row;
  const status = translate(isWorking ? "phone.working" : "phone.roomMembers", { count });
  return (
    <li>
      <button
        type="button"
        aria-label={name}
        aria-current={row.isSelected || undefined}
        className="-outline-offset-2 flex min-h-18 w-full select-none items-center gap-3.5 px-5 py-2 text-start transition-colors active:bg-raised"
        onClick={() => {
          dispatch({ type: "select", id: groupId });
          phoneNav.openChat();
        }}
      >
        <BotAvatarGroup bots={members} slot="phone" />
        <span className="min-w-0 flex-1">
          <span className={classNames("block truncate text-lg", isUnread ? "font-semibold" : "font-medium")}>
            {name}
          </span>
          <span className="block truncate text-ink-secondary text-sm">
            {isOlder ? translate("rooms.olderRoom") : status}
          </span>
        </span>
        {isUnread && <i role="img" aria-label={translate("task.unread")} className="size-2.5 rounded-full bg-accent" />}
      </button>
    </li>
  );
});

function rowData({ bots, groups, selectedId }: AppState, groupId: string) {
  const group = groups.find(({ id }) => id === groupId);
  if (!group) return undefined;
  const members = group.memberIds.flatMap((memberId) => bots.find(({ id }) => id === memberId) ?? []);
  return {
    name: group.name,
    members: members.map(avatarBotOf),
    memberCount: group.memberIds.length,
    isWorking: group.working,
    isUnread: group.unread,
    isSelected: selectedId === groupId,
  };
}
