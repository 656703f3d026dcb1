import { translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import { phoneNav } from "@/lib/phone/phone-nav";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { groupIsWaiting } from "@/lib/threads/thread-entries";
import { type AppState, useDispatch } from "@/store";
import { useDerived } from "@/store/use-derived";
import { BotAvatarGroup } from "@/ui";
import { avatarBotOf } from "@/ui/bot-face";
import { classNames } from "@/ui/class-names";
import { PRESSABLE_ROW, RowButton } from "../lists/row-button";

/** A group chat on the home screen. A tap opens it. */
export const PhoneGroupRow = memo(function PhoneGroupRow({ groupId }: { readonly groupId: string }) {
  const dispatch = useDispatch();
  const isOlder = useCloudRoomsEnabled();
  const row = useDerived((state) => rowData(state, groupId));
  if (!row) return null;
  const { name, members, isWorking, isUnread } = row;
  const count = members.length;
  const size = translate(count === 1 ? "phone.roomMembersOne" : "phone.roomMembers", { count });
  const working = isWorking ? translate("phone.working") : size;
  const status = row.isWaiting ? translate("sidebar.preview.waiting") : working;
  return (
    <li className={classNames("flex min-h-18 items-center gap-3.5 px-5 py-2", PRESSABLE_ROW)}>
      <BotAvatarGroup bots={members} slot="phone" />
      <div className="grid min-w-0 flex-1">
        <RowButton
          aria-current={row.isSelected || undefined}
          className={classNames("text-lg", isUnread ? "font-semibold" : "font-medium")}
          onClick={() => {
            dispatch({ type: "select", id: groupId });
            phoneNav.openChat();
          }}
        >
          {name}
        </RowButton>
        <span className="truncate text-ink-secondary text-sm">{isOlder ? translate("rooms.olderRoom") : status}</span>
      </div>
      {isUnread && <i role="img" aria-label={translate("task.unread")} className="size-2.5 rounded-full bg-accent" />}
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
    isWorking: group.working,
    isWaiting: groupIsWaiting(group),
    isUnread: group.unread,
    isSelected: selectedId === groupId,
  };
}
