import { Users } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { useDispatch } from "@/store";
import { useDerived } from "@/store/use-derived";
import { TreeButton, TreeHeading } from "../threads/tree-item";

/** Lists the threads of the group chats that a bot is a member of. */
export function BotRoomsRow({ botId }: { readonly botId: string }) {
  const dispatch = useDispatch();
  const areThreadsHidden = useCloudRoomsEnabled();
  const entries = useDerived(({ groups, selectedId }) =>
    groups
      .filter(({ memberIds }) => memberIds.includes(botId))
      .flatMap(({ id, name, threadId, tasks }) => {
        const threads = areThreadsHidden || tasks.length === 0 ? [{ threadId, title: name }] : tasks;
        return threads.map((thread) => ({
          groupId: id,
          groupName: name,
          threadId: thread.threadId,
          title: thread.title,
          isShown: thread.threadId === threadId,
          isCurrent: selectedId === id && thread.threadId === threadId,
        }));
      }),
  );
  if (entries.length === 0) return null;
  return (
    <>
      <TreeHeading>{translate("task.inRooms")}</TreeHeading>
      {entries.map(({ groupId, groupName, threadId, title, isShown, isCurrent }) => (
        <TreeButton
          key={threadId}
          aria-current={isCurrent || undefined}
          onClick={() => {
            dispatch({ type: "select", id: groupId });
            if (!isShown) dispatch({ type: "switchGroupTask", groupId, threadId });
          }}
        >
          <Users className="size-3.5" />
          <span className="truncate">{[groupName, title !== groupName && title].filter(Boolean).join(" · ")}</span>
        </TreeButton>
      ))}
    </>
  );
}
