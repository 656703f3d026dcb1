import { requestNotificationPermission } from "@/lib/notifications/thread-notifications";
import { SettingsCard, Switch } from "@/ui";
import type { SectionProps } from "./use-bot-settings-derived";

export function BotAlertsSection({ bot: { notifications }, derived }: SectionProps) {
  function toggleAlerts() {
    if (!notifications) requestNotificationPermission();
    derived.patch({ notifications: !notifications });
  }
  return (
    <SettingsCard
      title="Notifications"
      subtitle="Get notified when this agent finishes or needs input"
      action={<Switch aria-label="Agent notifications" checked={notifications} onClick={toggleAlerts} />}
    />
  );
}
