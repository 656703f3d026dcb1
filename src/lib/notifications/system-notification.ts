import { ignored } from "@shared/errors/ignored";
import { desktopBridge } from "@/lib/bridge/bridge";
import { inQuietHours, readQuietHours } from "./quiet-hours";

/** Whether the user has allowed system notifications, and the quiet hours are not on. */
export function canNotify(): boolean {
  return globalThis.Notification?.permission === "granted" && !inQuietHours(readQuietHours());
}

/**
 * Shows a system notification. A click brings the app's window forward first, also from the tray. Returns undefined
 * without permission, during quiet hours, and in browsers that allow only push notifications.
 */
export function showSystemNotification(
  title: string,
  options: NotificationOptions,
  clicked?: () => void,
): Notification | undefined {
  if (!canNotify()) return undefined;
  // By default, a notification that replaces one with the same tag is silent. `renotify` alerts the user again. It is
  // missing in TypeScript's DOM types.
  const shown = { ...options, renotify: options.tag !== undefined };
  try {
    const notification = new Notification(title, shown);
    notification.onclick = () => {
      window.focus();
      desktopBridge()?.focusWindow?.().catch(ignored("the window is closing"));
      clicked?.();
    };
    return notification;
  } catch {
    return undefined;
  }
}
