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
  // Without `renotify`, which TypeScript's DOM types lack, a notification that replaces an older one with the same tag
  // neither pops up nor makes a sound.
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
