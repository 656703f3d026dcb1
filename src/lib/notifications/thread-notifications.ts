import { ignored } from "@shared/errors/ignored";
import { showSystemNotification } from "./system-notification";

/** A system notification about a thread. It replaces an earlier one with the same tag. */
export interface ThreadNotice {
  readonly tag: string;
  readonly threadId: string;
  readonly title: string;
  readonly body: string;
  readonly icon?: string;
  readonly onClick: () => void;
}

interface OpenNotification {
  readonly threadId: string;
  readonly notification: Notification;
}

const openNotifications = new Map<string, OpenNotification>();

/** Asks the user for permission to show notifications, unless they have already decided. Resolves to the decision. */
export async function requestNotificationPermission(): Promise<NotificationPermission | undefined> {
  if (typeof Notification === "undefined" || Notification.permission !== "default") {
    return globalThis.Notification?.permission;
  }
  return Notification.requestPermission().catch(
    ignored("notifications stay off where the page may not prompt", "default" as const),
  );
}

/**
 * Shows a system notification about a thread. Does nothing without permission, during quiet hours, or in browsers that
 * allow only push notifications.
 */
export function showThreadNotification({ tag, threadId, title, body, icon, onClick }: ThreadNotice): void {
  const notification = showSystemNotification(title, { body, tag, icon }, onClick);
  if (!notification) return;
  notification.onclose = () => {
    if (openNotifications.get(tag)?.notification === notification) openNotifications.delete(tag);
  };
  openNotifications.set(tag, { threadId, notification });
}

/** Closes a thread's notifications once the user has seen the thread in the app. */
export function closeThreadNotifications(threadId: string | null | undefined): void {
  if (!threadId) return;
  for (const [tag, open] of openNotifications) {
    if (open.threadId !== threadId) continue;
    openNotifications.delete(tag);
    open.notification.close();
  }
}
