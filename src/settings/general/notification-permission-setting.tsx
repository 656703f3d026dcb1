import { translate } from "@/lib/language/translate";
import { Button, SettingRow } from "@/ui";

export type PushStatus = "unsupported" | "unavailable" | "denied" | "prompt" | "on";

interface NotificationPermissionProps {
  readonly status: PushStatus;
  /** Asks for the permission and registers this phone. */
  readonly onEnable: () => void;
}

/** The state of push notifications in the phone apps. */
export function NotificationPermissionSetting({ status, onEnable }: NotificationPermissionProps) {
  if (status === "unsupported") return null;
  return (
    <SettingRow
      title={translate("settings.notifications.title")}
      subtitle={translate(`settings.notifications.${status}`)}
    >
      {status === "prompt" && <Button onClick={onEnable}>{translate("settings.notifications.enable")}</Button>}
    </SettingRow>
  );
}
