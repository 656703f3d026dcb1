import { Plus } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { isArchivedThread, isThreadWaiting, isThreadWorking } from "@/lib/threads/thread-state";
import { useAppStore, useDispatch } from "@/store";
import { Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";

export interface BotThreadsProps {
  readonly botId: string;
  readonly onOpen?: () => void;
}

/** The threads of a bot, and the way to a new one. */
export function BotThreads({ botId, onOpen }: BotThreadsProps) {
  const dispatch = useDispatch();
  const threads = useAppStore(({ bots }) => bots.find(({ id }) => id === botId)?.tasks) ?? [];
  const openThreadId = useAppStore(({ bots }) => bots.find(({ id }) => id === botId)?.threadId);
  return (
    <ul className="relative mb-1 ml-6.5 pl-4.25 before:absolute before:top-0 before:bottom-3.5 before:left-0 before:w-px before:bg-(--line)">
      <ThreadRow
        onClick={() => {
          dispatch({ type: "newTask", botId });
          onOpen?.();
        }}
      >
        <Plus className="size-3.5" />
        {translate("task.newShort")}
      </ThreadRow>
      {threads
        .filter((thread) => !isArchivedThread(thread))
        .map((thread) => (
          <ThreadRow
            key={thread.threadId}
            isOpen={thread.threadId === openThreadId}
            isUnread={thread.unread}
            onClick={() => {
              dispatch({ type: "switchTask", botId, threadId: thread.threadId });
              onOpen?.();
            }}
          >
            <span className="min-w-0 flex-1 truncate">{thread.title}</span>
            {isThreadWaiting(thread) && <i className="size-1.5 flex-none rounded-full bg-waiting" />}
            {isThreadWorking(thread) && <Spinner className="size-3" />}
          </ThreadRow>
        ))}
    </ul>
  );
}

interface ThreadRowProps {
  readonly isOpen?: boolean;
  readonly isUnread?: boolean;
  readonly onClick: () => void;
  readonly children: ReactNode;
}

function ThreadRow({ isOpen = false, isUnread = false, onClick, children }: ThreadRowProps) {
  return (
    <li className="relative before:absolute before:top-1/2 before:-left-4.25 before:h-px before:w-2.75 before:bg-(--line)">
      <button
        type="button"
        aria-current={isOpen || undefined}
        onClick={onClick}
        className={classNames(
          "flex h-control w-full items-center gap-1.75 rounded-sm px-2.5 text-start transition-colors",
          isOpen ? "bg-raised font-medium" : "hover:bg-raised/60",
          isUnread ? "font-semibold" : !isOpen && "text-ink-secondary",
        )}
      >
        {children}
      </button>
    </li>
  );
}
