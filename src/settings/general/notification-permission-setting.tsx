import { translate } from "@/lib/language/translate";
import { showError } from "@/lib/notices/notices";
import { useObservable } from "@/lib/observable/observable";
import { pushState, registerPush } from "@/lib/phone/push";
import { Button, SettingRow } from "@/ui";

/** The state of push notifications in the phone apps. */
export function NotificationPermissionSetting() {
  const { status } = useObservable(pushState);
  if (status === "unsupported") return null;
  return (
    <SettingRow
      title={translate("settings.notifications.title")}
      subtitle={translate(`settings.notifications.${status}`)}
    >
      {status === "prompt" && (
        <Button onClick={() => void registerPush().catch(showError)}>
          {translate("settings.notifications.enable")}
        </Button>
      )}
    </SettingRow>
  );
}
