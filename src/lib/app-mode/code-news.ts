import type { CodeBridge } from "@shared/bridge/code";
import { showNotice } from "@/lib/notices/notices";
import { closeThreadNotifications, showThreadNotification } from "@/lib/notifications/thread-notifications";
import { Observable } from "@/lib/observable/observable";
import { currentAppMode, subscribeToAppMode } from "./app-mode";

/** The links of the chats that have shown a notification since the user last opened code mode. */
const reportedChats = new Set<string>();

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
    onWaiting((waiting) => codeNews.change({ waiting })),
    onNews(({ link, title, body }) => {
      if (!link) return void showNotice({ title, text: body, isError: true });
      if (!body) return closeThreadNotifications(link);
      codeNews.change({ isUnseen: currentAppMode() !== "code" });
      reportedChats.add(link);
      showThreadNotification({ tag: `code:${link}`, threadId: link, title, body, onClick: () => openLink(link) });
    }),
    subscribeToAppMode(() => {
      if (currentAppMode() !== "code") return;
      codeNews.change({ isUnseen: false });
      for (const link of reportedChats) closeThreadNotifications(link);
      reportedChats.clear();
    }),
  ];
  return () => {
    for (const unsubscribe of unsubscribes) unsubscribe();
  };
}
