import { translate } from "@/lib/language/translate";
import {
  hasNativeDictation,
  nativeDictationEngine,
  setDictationEngine,
  useDictationEngine,
} from "@/lib/voice/dictation-engine";
import { SelectField, SettingRow } from "@/ui";

export function DictationEngineSetting() {
  const preferred = useDictationEngine();
  const hasNative = hasNativeDictation();
  const system = nativeDictationEngine() === "windows-speech" ? "windows" : "mac";
  const title = translate("settings.dictationEngine.title");
  const subtitle = translate(
    hasNative ? `settings.dictationEngine.${preferred}Subtitle` : "settings.dictationEngine.nativeUnavailable",
  );
  return (
    <SettingRow title={title} subtitle={subtitle}>
      <SelectField
        label={title}
        value={hasNative ? preferred : "whisper"}
        disabled={!hasNative}
        onChange={({ target }) => setDictationEngine(target.value === "whisper" ? "whisper" : "native")}
      >
        {hasNative && <option value="native">{translate(`settings.dictationEngine.native.${system}`)}</option>}
        <option value="whisper">{translate("settings.dictationEngine.whisper")}</option>
      </SelectField>
    </SettingRow>
  );
}
