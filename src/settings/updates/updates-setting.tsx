import { ignored } from "@shared/errors/ignored";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { useUpdaterState } from "@/lib/updates/use-updater-state";
import { Button, SettingRow } from "@/ui";
import { isUpdating, nextOperation, updateButtonText, updateStatusText } from "./update-texts";

/** The Updates row of the desktop app. A browser tab has none. */
export function UpdatesSetting() {
  const state = useUpdaterState() ?? { status: "idle" };
  const updater = desktopBridge()?.updater;
  if (!updater) return null;
  return (
    <SettingRow
      title={translate("settings.updates.title")}
      subtitle={<span className="wrap-anywhere">{updateStatusText(state)}</span>}
    >
      <Button
        disabled={state.status === "checking" || isUpdating(state) || state.retryable === false}
        onClick={() => void updater[nextOperation(state)]().catch(ignored("the updater's state says why"))}
      >
        {updateButtonText(state)}
      </Button>
    </SettingRow>
  );
}
