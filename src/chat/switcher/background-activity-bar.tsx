import { translate } from "@/lib/language/translate";
import { useShowThreads } from "@/lib/layout/show-threads";
import type { Bot } from "@/lib/records/bot";
import { botThreadEntries } from "@/lib/threads/thread-entries";
import { orderThreads } from "@/lib/threads/thread-order";
import { threadTitle } from "@/lib/threads/thread-title";
import { threadIndicator } from "@/sidebar";
import { useAppStore, useDispatch } from "@/store";
import { SelectField } from "@/ui";

/** While thread lists are hidden, offers the bot's other threads that work or wait in the background. */
export function BackgroundActivityBar({ bot }: { readonly bot: Bot }) {
  return useShowThreads() ? null : <OtherActivity bot={bot} />;
}

function OtherActivity({ bot }: { readonly bot: Bot }) {
  const dispatch = useDispatch();
  const pendingQueued = useAppStore((state) => state.pendingQueued);
  const threads = orderThreads(
    botThreadEntries(bot, pendingQueued).filter(({ threadId }) => threadId !== bot.threadId),
  );
  if (threads.length === 0) return null;
  const current = bot.tasks.find(({ threadId }) => threadId === bot.threadId);
  const label = translate("task.otherActivity", { count: threads.length });
  return (
    <div className="flex flex-none items-center gap-3 border-b px-4 py-1.5 text-sm">
      <SelectField
        label={label}
        value=""
        className="w-48 flex-none"
        onChange={({ target }) => dispatch({ type: "switchTask", botId: bot.id, threadId: target.value })}
      >
        <option value="" disabled>
          {label}
        </option>
        {threads.map((thread) => (
          <option key={thread.threadId} value={thread.threadId}>
            {`${threadTitle(thread)} · ${threadIndicator(thread).text}`}
          </option>
        ))}
      </SelectField>
      <span className="truncate text-ink-secondary">{current && threadTitle(current)}</span>
    </div>
  );
}
