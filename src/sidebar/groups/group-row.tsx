import { Ellipsis } from "lucide-react";
import { useEffect, useState } from "react";
import { translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { foldText } from "@/lib/text/fold-text";
import { shortTimeLabel } from "@/lib/time/recency";
import { useDispatch } from "@/store";
import { useDerived } from "@/store/use-derived";
import { BotAvatarGroup, IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useRowMenu } from "@/ui/use-row-menu";
import type { Density } from "../density";
import { FoldButton } from "../rows/fold-button";
import { RowMarks, RowTools, UnreadDot } from "../rows/row-tools";
import { GroupMenu } from "./group-menu";
import { groupRowData } from "./group-row-data";
import { GroupThreads } from "./group-threads";

export interface GroupRowProps {
  readonly groupId: string;
  readonly density: Density;
  readonly query: string;
}

/** A group chat's row and threads. Group chats are read-only once cloud rooms are enabled. */
export const GroupRow = memo(function GroupRow({ groupId, density, query }: GroupRowProps) {
  const dispatch = useDispatch();
  const isReadOnly = useCloudRoomsEnabled();
  const row = useDerived((state) => groupRowData(state, groupId));
  const [isUnfolded, setUnfolded] = useState(false);
  const menu = useRowMenu();
  const isSelected = row?.isSelected === true;
  useEffect(() => {
    if (isSelected || query) setUnfolded(true);
  }, [isSelected, query]);
  if (!row) return null;

  const { name, members, isUnread } = row;
  const isTile = density === "icons";
  const hasThreads = !isTile && !isReadOnly && !row.isBotChat;
  const isOpen = hasThreads && isUnfolded;
  const selectGroup = () => dispatch({ type: "select", id: groupId });
  const openMenu = menu.open && <GroupMenu {...menu.open} groupId={groupId} />;
  if (isTile) {
    return (
      <li>
        <button
          type="button"
          aria-label={isUnread ? `${name} · ${translate("task.unread")}` : name}
          title={name}
          aria-current={isSelected || undefined}
          className={classNames(
            "relative grid h-14.5 w-15 place-items-center rounded-lg transition-colors",
            isSelected ? "bg-raised" : "hover:bg-raised/60",
          )}
          onClick={selectGroup}
          {...menu.row}
        >
          <BotAvatarGroup bots={members} slot="icons" />
          {isUnread && <i className="absolute top-1.5 right-1.5 size-1.5 rounded-full bg-accent" />}
        </button>
        {openMenu}
      </li>
    );
  }
  return (
    <li>
      <div
        className={classNames(
          "group/row relative flex select-none items-center gap-1 rounded-md pr-2 transition-colors",
          isSelected && !isOpen ? "bg-raised" : "hover:bg-raised/60",
        )}
        {...menu.row}
      >
        <button
          type="button"
          aria-current={isSelected || undefined}
          className={classNames(
            "-outline-offset-2 flex min-w-0 flex-1 items-center gap-2.75 rounded-md pl-2.5 text-start",
            density === "compact" ? "min-h-10.5" : "min-h-12.5 py-1.5",
          )}
          onClick={selectGroup}
        >
          <BotAvatarGroup bots={members} slot={density} />
          <span className="min-w-0 flex-1">
            <span
              dir="auto"
              className={classNames("block truncate text-left", isUnread ? "font-semibold" : "font-medium")}
            >
              {name}
            </span>
            {!isOpen && (
              <span
                className={classNames(
                  "block truncate text-sm",
                  row.isWaiting && !isReadOnly ? "text-warning" : "text-ink-secondary",
                  row.isWorking && !row.isWaiting && !isReadOnly && "shimmering",
                )}
              >
                {isReadOnly ? translate("rooms.olderRoom") : row.preview}
              </span>
            )}
          </span>
        </button>
        <RowMarks>
          {!isOpen && row.lastMessageAt !== undefined && (
            <span className="text-ink-secondary text-xs">{shortTimeLabel(row.lastMessageAt)}</span>
          )}
          {isUnread && <UnreadDot label={translate(isOpen ? "task.unreadMany" : "task.unread")} />}
        </RowMarks>
        <RowTools className={hasThreads ? "right-7.5" : undefined}>
          <IconButton {...menu.button} icon={<Ellipsis />} label={translate("sidebar.bot.actions", { name })} />
        </RowTools>
        {hasThreads && <FoldButton name={name} isOpen={isOpen} onToggle={() => setUnfolded(!isUnfolded)} />}
      </div>
      {openMenu}
      {isOpen && (
        <GroupThreads
          group={row}
          isCompact={density === "compact"}
          query={foldText(name).includes(query) ? "" : query}
        />
      )}
    </li>
  );
});
