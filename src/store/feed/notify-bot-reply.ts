import { ignored } from "@shared/errors/ignored";
import { setAppMode } from "@/lib/app-mode/app-mode";
import { loadAvatarImage } from "@/lib/images/avatar-image";
import { showThreadNotification } from "@/lib/notifications/thread-notifications";
import type { ThreadNotification } from "@/lib/records/notification";
import { openThreadId } from "../app-state";
import type { StoreAccess } from "../effects/effect";
import { revealThread } from "../thread-navigation";

/** Shows a system notification, unless the user is looking at the thread. */
export async function notifyBotReply(
  { botId, threadId, title, body }: ThreadNotification,
  store: Pick<StoreAccess, "state" | "dispatch">,
): Promise<void> {
  const avatarUrl = store.state().bots.find(({ id }) => id === botId)?.avatarUrl;
  // The system cannot load an `/api/` URL itself: those are served inside the page.
  const icon = avatarUrl
    ? await loadAvatarImage(avatarUrl).catch(ignored("the notification shows without the picture"))
    : undefined;
  if (document.hasFocus() && openThreadId(store.state()) === threadId) return;
  showThreadNotification({
    tag: `opennibbbot:${botId}`, // a newer notification replaces the bot's previous one
    threadId,
    title,
    body,
    icon,
    onClick() {
      setAppMode("orvane");
      store.dispatch({ type: "toggleAppSettings", open: false }); // the dialog would cover the thread
      revealThread(store, { botId, threadId });
    },
  });
}
