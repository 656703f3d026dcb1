import { useMemo } from "react";
import { useShowThreads } from "@/lib/layout/show-threads";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { useDispatch, useStore } from "@/store";
import { ThreadSwitcher } from "./thread-switcher";

export function BotThreadSwitcher({ bot }: { readonly bot: Bot }) {
  const dispatch = useDispatch();
  const { selectThread } = useStore();
  const tasks = useMemo(() => bot.tasks.filter(({ ownership }) => ownership !== "automated"), [bot.tasks]);
  const showsThreads = useShowThreads();
  if (!showsThreads) return null;
  const botId = bot.id;
  return (
    <ThreadSwitcher
      bot={bot}
      threadId={bot.threadId}
      tasks={tasks}
      busy={false}
      onNew={(projectId) => dispatch({ type: "newTask", botId, projectId })}
      onSwitch={(threadId) =>
        dispatch(threadId === bot.threadId ? { type: "select", id: botId } : { type: "switchTask", botId, threadId })
      }
      onRename={(threadId, title) => dispatch({ type: "renameTask", botId, threadId, title })}
      onDelete={(threadId) => dispatch({ type: "deleteTask", botId, threadId })}
      onMove={(threadId, projectId) => dispatch({ type: "updateTask", botId, threadId, patch: { projectId } })}
      onAttentionJump={(entry) => selectThread({ botId: entry.botId, threadId: entry.task.threadId })}
    />
  );
}

export function GroupThreadSwitcher({ group }: { readonly group: Group }) {
  const dispatch = useDispatch();
  const groupId = group.id;
  return (
    <ThreadSwitcher
      threadId={group.threadId}
      tasks={group.tasks}
      busy={group.working || group.busyBotId !== null}
      onNew={() => dispatch({ type: "newGroupTask", groupId })}
      onSwitch={(threadId) =>
        dispatch(
          threadId === group.threadId
            ? { type: "select", id: groupId }
            : { type: "switchGroupTask", groupId, threadId },
        )
      }
      onRename={(threadId, title) => dispatch({ type: "renameGroupTask", groupId, threadId, title })}
      onDelete={(threadId) => dispatch({ type: "deleteGroupTask", groupId, threadId })}
    />
  );
}
