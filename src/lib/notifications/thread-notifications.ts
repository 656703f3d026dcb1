/** What is shown outside the app about one thread. A notification replaces the one before it with the same tag. */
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

/** Asks the person once; a browser remembers the answer. */
export function requestNotificationPermission(): void {
  if (typeof Notification === "undefined" || Notification.permission !== "default") return;
  Notification.requestPermission().catch(() => {}); // a page that may not ask stays without notifications
}

/** Shows nothing without permission, nor in a browser that only lets its push service notify. */
export function showThreadNotification({ tag, threadId, title, body, icon, onClick }: ThreadNotice): void {
  if (typeof Notification === "undefined" || Notification.permission !== "granted") return;
  const notification = makeNotification(title, { body, tag, icon });
  if (!notification) return;
  notification.onclick = onClick;
  notification.onclose = () => {
    if (openNotifications.get(tag)?.notification === notification) openNotifications.delete(tag);
  };
  openNotifications.set(tag, { threadId, notification });
}

/** Takes back what the person has meanwhile seen in the app. */
export function closeThreadNotifications(threadId: string | null | undefined): void {
  if (!threadId) return;
  for (const [tag, open] of openNotifications) {
    if (open.threadId !== threadId) continue;
    openNotifications.delete(tag);
    open.notification.close();
  }
}

function makeNotification(title: string, options: NotificationOptions): Notification | undefined {
  try {
    return new Notification(title, options);
  } catch {
    return undefined;
  }
}
