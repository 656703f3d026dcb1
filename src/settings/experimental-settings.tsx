import { desktopBridge } from "@/lib/bridge/bridge";
import { builtInBrowserEnabled, hasBrowserEngine } from "@/lib/computer/browser-engine";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import type { BrowserEngineStatus } from "@/lib/records/config";
import { skillAuthoringEnabled } from "@/lib/settings/skill-authoring";
import { useAppStore, useSaveConfig } from "@/store";
import { ErrorLine, SettingRow, SettingsCard, Switch } from "@/ui";

export function ExperimentalSettings() {
  const config = useAppStore(({ config }) => config);
  const saveConfig = useSaveConfig();
  const saving = useAction({
    title: translate("settings.experimental.title"),
    fallbackError: translate("settings.experimental.error"),
  });
  const setFeatures = (features: Record<string, boolean>) => saving.run(() => saveConfig({ features }));

  const canAuthorSkills = skillAuthoringEnabled(config);
  const isBrowserOn = builtInBrowserEnabled(config);
  const engine = config?.browserEngine;
  const offersBrowser = isBrowserOn || hasBrowserEngine(config) || engine?.installable === true;
  return (
    <SettingsCard
      title={translate("settings.experimental.title")}
      subtitle={translate("settings.experimental.subtitle")}
    >
      <div>
        <SettingRow
          title={translate("settings.experimental.skillAuthoring")}
          subtitle={translate("settings.experimental.skillAuthoringDetail")}
        >
          <Switch
            aria-label={translate("settings.experimental.skillAuthoringAria")}
            checked={canAuthorSkills}
            busy={saving.isRunning}
            onClick={() => setFeatures({ skillAuthoring: !canAuthorSkills })}
          />
        </SettingRow>
        {offersBrowser && (
          <SettingRow title={translate("settings.experimental.browser")} subtitle={browserDetail(engine, isBrowserOn)}>
            <Switch
              aria-label={translate("settings.experimental.browserAria")}
              checked={isBrowserOn}
              busy={saving.isRunning}
              onClick={() => setFeatures({ browser: !isBrowserOn })}
            />
          </SettingRow>
        )}
      </div>
      <ErrorLine text={saving.error} />
    </SettingsCard>
  );
}

function browserDetail(engine: BrowserEngineStatus | undefined, isOn: boolean): string {
  if (engine?.kind === "engine")
    return translate(isOn ? "settings.experimental.browserOn" : "settings.experimental.browserOff");
  if (engine?.installable) return translate("browser.notInstalled");
  if (desktopBridge()?.platform === "win32") return translate("settings.experimental.browserWindows");
  return engine?.reason || translate("browser.noEngine");
}
