import { setAppMode } from "@/lib/app-mode/app-mode";
import { inQuietHours, readQuietHours } from "@/lib/notifications/quiet-hours";
import { showThreadNotification } from "@/lib/notifications/thread-notifications";
import type { ThreadNotification } from "@/lib/records/notification";
import { openThreadId } from "../app-state";
import type { StoreAccess } from "../effects/effect";
import { selectThread } from "../thread-navigation";

/** Tells outside the app what a bot wants, unless the person is looking at the thread or rests. */
export function notifyBotReply({ botId, threadId, title, body }: ThreadNotification, store: StoreAccess): void {
  const state = store.state();
  if (document.hasFocus() && openThreadId(state) === threadId) return;
  if (inQuietHours(readQuietHours())) return;
  showThreadNotification({
    tag: `opennibbbot:${botId}`, // one for each bot: the newest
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
