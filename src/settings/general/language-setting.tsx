import { useState } from "react";
import { LANGUAGE_OPTIONS, loadLanguage, type MessageKey, translate } from "@/lib/language/translate";
import { useLanguage } from "@/lib/language/use-language";
import { createResponseOrder } from "@/lib/loading/response-order";
import { useAppStore, useSaveConfig } from "@/store";
import { ErrorLine, SelectField, SettingRow } from "@/ui";

/** The language picker. A choice is saved once its texts have loaded, and applies wherever the configuration is read. */
export function LanguageSetting() {
  const saved = useAppStore(({ config }) => config?.language ?? "");
  const saveConfig = useSaveConfig();
  const { isFallback } = useLanguage();
  const [choices] = useState(createResponseOrder);
  const [pending, setPending] = useState<string>();
  const [error, setError] = useState<MessageKey>();

  async function choose(code: string) {
    const isNewest = choices.begin();
    setPending(code);
    setError(undefined);
    const isLoaded = await succeeds(loadLanguage(code || navigator.language));
    const isSaved = isLoaded && isNewest() && (await succeeds(saveConfig({ language: code })));
    if (!isNewest()) return;
    setPending(undefined);
    if (!isSaved) setError(isLoaded ? "settings.language.error" : "settings.language.loadError");
  }

  const shownError = error ?? (isFallback && pending === undefined ? "settings.language.loadError" : undefined);
  return (
    <SettingRow
      title={translate("settings.language.title")}
      subtitle={translate("settings.language.subtitle")}
      message={shownError && <ErrorLine text={translate(shownError)} />}
    >
      {/* Not disabled while a choice loads: that would take the focus away, and the user may choose again. */}
      <SelectField
        label={translate("settings.language.aria")}
        value={pending ?? saved}
        onChange={({ target }) => choose(target.value)}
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

function succeeds(work: Promise<unknown>): Promise<boolean> {
  return work.then(
    () => true,
    () => false,
  );
}
