import { useRef, useState } from "react";
import { LANGUAGE_OPTIONS, loadLanguage, type MessageKey, translate } from "@/lib/language/translate";
import { useLanguage } from "@/lib/language/use-language";
import { useAction } from "@/lib/local-api/use-action";
import { useAppStore, useSaveConfig } from "@/store";
import { ErrorLine, SelectField, SettingRow } from "@/ui";

/**
 * The language picker. A choice is saved once its texts have loaded, and applies wherever the configuration is read.
 */
export function LanguageSetting() {
  const saved = useAppStore(({ config }) => config?.language ?? "");
  const saveConfig = useSaveConfig();
  const { isFallback } = useLanguage();
  const title = translate("settings.language.title");
  const saving = useAction({ title });
  const [chosen, setChosen] = useState(saved);

  const supersede = useRef(() => {});

  function chooseLanguage(code: string) {
    setChosen(code);
    supersede.current(); // a new choice must not wait until the texts of an earlier one have loaded
    const isSuperseded = new Promise<true>((resolve) => {
      supersede.current = () => resolve(true);
    });
    void saving.runNext(async () => {
      const loading = replaceErrorText(loadLanguage(code || navigator.language), "settings.language.loadError");
      if (await Promise.race([loading, isSuperseded])) return;
      await replaceErrorText(saveConfig({ language: code }), "settings.language.error");
    });
  }

  const error = saving.error || (isFallback && !saving.isRunning && translate("settings.language.loadError"));
  return (
    <SettingRow
      title={title}
      subtitle={translate("settings.language.subtitle")}
      message={error && <ErrorLine text={error} />}
    >
      {/* Stays enabled while a language loads: disabling it would remove the focus, and the user may choose again. */}
      <SelectField
        label={translate("settings.language.aria")}
        value={saving.isRunning ? chosen : saved}
        onChange={({ target }) => chooseLanguage(target.value)}
      >
        <option value="">{translate("settings.language.system")}</option>
        {LANGUAGE_OPTIONS.map(({ code, label }) => (
          <option key={code} value={code} lang={code}>
            {label}
          </option>
        ))}
      </SelectField>
    </SettingRow>
  );
}

async function replaceErrorText(work: Promise<unknown>, error: MessageKey): Promise<void> {
  await work.catch(() => {
    throw new Error(translate(error));
  });
}
