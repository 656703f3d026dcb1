import { useState } from "react";
import { isNativeShell } from "@/lib/bridge/bridge";
import { requestNotificationPermission } from "@/lib/notifications/thread-notifications";
import { Button, SettingsCard, Switch } from "@/ui";
import { Hint } from "./section-parts";
import type { SectionProps } from "./use-bot-settings-derived";

export function BotAlertsSection({ bot: { notifications }, derived }: SectionProps) {
  const [permission, setPermission] = useState<NotificationPermission | undefined>(globalThis.Notification?.permission);
  const requestPermission = () => void requestNotificationPermission().then(setPermission);
  function toggleAlerts() {
    if (!notifications) requestPermission();
    derived.patch({ notifications: !notifications });
  }
  // The desktop window always has the permission, and the phone apps use push notifications instead.
  const isMissing = notifications && !isNativeShell() && permission !== undefined && permission !== "granted";
  return (
    <SettingsCard
      title="Notifications"
      subtitle="Get notified when this agent finishes or needs input"
      action={<Switch aria-label="Agent notifications" checked={notifications} onClick={toggleAlerts} />}
    >
      {isMissing && (
        <div className="flex items-center justify-between gap-3">
          <Hint>
            {permission === "denied"
              ? "This browser blocks them. Allow notifications in its settings for this site."
              : "This browser does not show them yet."}
          </Hint>
          {permission === "default" && <Button onClick={requestPermission}>Allow</Button>}
        </div>
      )}
    </SettingsCard>
  );
}
