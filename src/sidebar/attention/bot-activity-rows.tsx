import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { botThreadEntries, type ThreadEntry } from "@/lib/threads/thread-entries";
import { orderThreads } from "@/lib/threads/thread-order";
import { isThreadWaiting } from "@/lib/threads/thread-state";
import { threadTitle } from "@/lib/threads/thread-title";
import { useDerived } from "@/store/use-derived";
import { classNames } from "@/ui/class-names";
import type { Density } from "../density";
import { UnreadDot } from "../rows/row-tools";
import { useOpenThread } from "../use-open-thread";
import { isAlsoUnread, threadIndicator } from "./thread-indicator";

const NOTHING = { name: "", entries: [] as readonly ThreadEntry[] };

export interface BotActivityRowsProps {
  readonly botId: string;
  readonly density: Density;
  /** Whether the user can expand the bot's row to see all its threads. */
  readonly hasThreadTree: boolean;
}

/** A bot's active threads, except for the current one: the bot's own row shows its status. */
export function BotActivityRows({ botId, density, hasThreadTree }: BotActivityRowsProps) {
  const openThread = useOpenThread();
  const { name, entries } = useDerived(({ bots, pendingQueued }) => {
    const bot = bots.find(({ id }) => id === botId);
    if (!bot) return NOTHING;
    const others = botThreadEntries(bot, pendingQueued).filter(({ threadId }) => threadId !== bot.threadId);
    if (!hasThreadTree) others.push(...newestUnreadRun(bot));
    return others.length > 0 ? { name: bot.name, entries: orderThreads(others, bot.threadId) } : NOTHING;
  });
  if (entries.length === 0) return null;

  const isTile = density === "icons";
  return (
    <div
      data-sidebar-bot-activity={botId}
      className={isTile ? "flex flex-wrap justify-center gap-0.5 pb-1" : "mb-1 ml-10.5"}
    >
      {entries.map((thread) => {
        const { threadId } = thread;
        const { text, icon, isWaiting } = threadIndicator(thread);
        const unread = isAlsoUnread(thread) ? translate("task.unread") : "";
        const status = isWaiting ? translate("sidebar.preview.waiting") : text;
        const label = `${name}: ${[threadTitle(thread), status, unread].filter(Boolean).join(" · ")}`;
        return (
          <button
            key={threadId}
            type="button"
            data-sidebar-activity-row={threadId}
            aria-label={label}
            title={label}
            className={classNames(
              "-outline-offset-2 flex items-center gap-1.75 rounded-sm text-start text-sm transition-colors hover:bg-raised/60",
              isTile ? "size-6 justify-center" : "h-6 w-full px-2",
              isWaiting ? "text-warning" : "text-ink-secondary",
            )}
            onClick={() => openThread({ botId, threadId })}
          >
            {icon}
            {!isTile && (
              <>
                <span dir="auto" className="min-w-0 flex-1 truncate text-left">
                  {threadTitle(thread)}
                </span>{" "}
                <span className="text-xs">{text}</span>
                {unread && <UnreadDot label={unread} />}
              </>
            )}
          </button>
        );
      })}
    </div>
  );
}

/** The newest unread run of the bot's automations. Without the thread tree, the user finds it only here. */
function newestUnreadRun({ tasks, threadId }: Bot): readonly ThreadEntry[] {
  const run = tasks.find(
    (task) => task.ownership === "automated" && task.unread && !isThreadWaiting(task) && task.threadId !== threadId,
  );
  return run ? [{ ...run, queued: false }] : [];
}
