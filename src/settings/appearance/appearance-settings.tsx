import { isRemoteClient } from "@/lib/bridge/bridge";
import { hasTouchKeyboard, SEND_KEYS, sendKeyLabel, setSendKey, useSendKey } from "@/lib/keyboard/send-key";
import { translate } from "@/lib/language/translate";
import { setShowThreads, useShowThreads } from "@/lib/layout/show-threads";
import { useAction } from "@/lib/local-api/use-action";
import { useAppStore, useSaveConfig } from "@/store";
import { ErrorLine, SelectField, SettingRow, SettingsCard, Switch } from "@/ui";
import { MascotEyesPicker, MascotStylePicker } from "./mascot-pickers";
import { SkinPicker } from "./skin-picker";

export function AppearanceSettings() {
  return (
    <>
      <SettingsCard title={translate("settings.skin.title")} subtitle={translate("settings.skin.subtitle")}>
        <SkinPicker />
      </SettingsCard>
      <SettingsCard
        title={translate("settings.mascotStyle.title")}
        subtitle={translate("settings.mascotStyle.subtitle")}
      >
        <MascotStylePicker />
        <MascotEyesPicker />
      </SettingsCard>
      <SettingsCard>
        <ThreadDisplaySetting />
        {!hasTouchKeyboard() && <SendKeySetting />}
        {!isRemoteClient() && <ToolCallsSetting />}
      </SettingsCard>
    </>
  );
}

function ThreadDisplaySetting() {
  const isShown = useShowThreads();
  return (
    <SettingRow
      title={translate("settings.threadDisplay.title")}
      subtitle={translate("settings.threadDisplay.subtitle")}
    >
      <Switch
        aria-label={translate("settings.threadDisplay.show")}
        checked={isShown}
        onClick={() => setShowThreads(!isShown)}
      />
    </SettingRow>
  );
}

function SendKeySetting() {
  const sendKey = useSendKey();
  const title = translate("settings.sendKey.title");
  return (
    <SettingRow title={title} subtitle={translate("settings.sendKey.subtitle", { key: sendKeyLabel("mod-enter") })}>
      <SelectField
        label={title}
        value={sendKey}
        onChange={({ target }) => setSendKey(SEND_KEYS.find((key) => key === target.value) ?? "enter")}
      >
        {SEND_KEYS.map((key) => (
          <option key={key} value={key}>
            {sendKeyLabel(key)}
          </option>
        ))}
      </SelectField>
    </SettingRow>
  );
}

function ToolCallsSetting() {
  const showToolCallsEnabled = useAppStore(({ config }) => config?.features.showToolCalls === true);
  const saveConfig = useSaveConfig();
  const saving = useAction({
    title: translate("settings.toolCalls.title"),
    fallbackError: translate("settings.toolCalls.error"),
  });
  return (
    <SettingRow
      title={translate("settings.toolCalls.title")}
      subtitle={`${translate("settings.toolCalls.subtitle")} ${translate("settings.toolCalls.detail")}`}
      message={saving.error && <ErrorLine text={saving.error} />}
    >
      <Switch
        aria-label={translate("settings.toolCalls.aria")}
        checked={showToolCallsEnabled}
        busy={saving.isRunning}
        onClick={() => saving.run(() => saveConfig({ features: { showToolCalls: !showToolCallsEnabled } }))}
      />
    </SettingRow>
  );
}
