import { translate } from "@/lib/language/translate";
import type { AttentionEntry } from "@/lib/threads/thread-entries";
import { threadTitle } from "@/lib/threads/thread-title";
import { threadIndicator } from "./thread-indicator";

export interface AttentionRowsProps {
  readonly entries: readonly AttentionEntry[];
  readonly iconClassName?: string;
  readonly onJump: (entry: AttentionEntry) => void;
}

/** One row per active thread (waiting, working, queued or unread), across all bots. */
export function AttentionRows({ entries, iconClassName, onJump }: AttentionRowsProps) {
  return entries.map((entry) => {
    const { botId, botName, task } = entry;
    const { text, icon } = threadIndicator(task, iconClassName);
    const label = translate("attention.item", { title: threadTitle(task), name: botName, status: text });
    return (
      <button
        key={`${botId}-${task.threadId}`}
        type="button"
        aria-label={label}
        title={label}
        className="-outline-offset-2 flex w-full items-center gap-2.25 rounded-sm px-2 py-1 text-start transition-colors hover:bg-raised phone:min-h-12"
        onClick={() => onJump(entry)}
      >
        {icon}
        <span className="min-w-0 flex-1">
          <span dir="auto" className="block truncate text-left">
            {threadTitle(task)}
          </span>{" "}
          <span className="block truncate text-ink-secondary text-sm">
            {botName} · {text}
          </span>
        </span>
      </button>
    );
  });
}
