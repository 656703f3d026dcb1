import { setAppMode } from "@/lib/app-mode/app-mode";
import { inQuietHours, readQuietHours } from "@/lib/notifications/quiet-hours";
import { showThreadNotification } from "@/lib/notifications/thread-notifications";
import type { ThreadNotification } from "@/lib/records/notification";
import { openThreadId } from "../app-state";
import type { StoreAccess } from "../effects/effect";
import { selectThread } from "../thread-navigation";

/** Shows a system notification, unless the user is looking at the thread or quiet hours are on. */
export function notifyBotReply({ botId, threadId, title, body }: ThreadNotification, store: StoreAccess): void {
  const state = store.state();
  if (document.hasFocus() && openThreadId(state) === threadId) return;
  if (inQuietHours(readQuietHours())) return;
  showThreadNotification({
    tag: `opennibbbot:${botId}`, // a newer notification replaces the bot's previous one
    threadId,
    title,
    body,
    icon: state.bots.find(({ id }) => id === botId)?.avatarUrl ?? undefined,
    onClick() {
      window.focus();
      setAppMode("orvane");
      selectThread(store, { botId, threadId });
    },
  });
}
