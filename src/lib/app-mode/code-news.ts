import type { CodeBridge } from "@shared/bridge/code";
import { showNotice } from "@/lib/notices/notices";
import { closeThreadNotifications, showThreadNotification } from "@/lib/notifications/thread-notifications";
import { Observable } from "@/lib/observable/observable";
import { currentAppMode, subscribeToAppMode } from "./app-mode";

/** The notification group of code mode. Its notifications close when the user opens code mode or answers a request. */
const NOTIFICATION_GROUP = "code";

/** What code mode reports while the user is in another mode. */
export const codeNews = new Observable<{
  /** The number of code chats that wait for the user. */
  readonly waiting: number;
  /** Whether a code chat has reported something since the user last opened code mode. */
  readonly isUnseen: boolean;
}>({ waiting: 0, isUnseen: false });

/** Keeps `codeNews` up to date and shows system notifications for code mode. Returns a function that stops both. */
export function followCodeNews({ onWaiting, onNews, openLink }: CodeBridge): () => void {
  const unsubscribes = [
    onWaiting((waiting) => {
      // A lower count means that a request was answered, so its notification is out of date.
      if (waiting < codeNews.get().waiting) closeThreadNotifications(NOTIFICATION_GROUP);
      codeNews.change({ waiting });
    }),
    onNews(({ link, title, body }) => {
      if (!link) return void showNotice({ title, text: body, isError: true });
      codeNews.change({ isUnseen: currentAppMode() !== "code" });
      showThreadNotification({
        ...{ tag: `code:${link}`, threadId: NOTIFICATION_GROUP, title, body },
        onClick: () => openLink(link),
      });
    }),
    subscribeToAppMode(() => {
      if (currentAppMode() !== "code") return;
      codeNews.change({ isUnseen: false });
      closeThreadNotifications(NOTIFICATION_GROUP);
    }),
  ];
  return () => {
    for (const unsubscribe of unsubscribes) unsubscribe();
  };
}
