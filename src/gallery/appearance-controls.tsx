import { useState } from "react";
import { LANGUAGE_OPTIONS, setLanguage } from "@/lib/language/translate";
import { readStoredSkin, SKINS, setAppSkin } from "@/lib/skins/skins";
import { SelectField } from "@/ui";

interface AppearanceControlsProps {
  readonly language: string;
  /** `translate` has no subscribers, so the caller must remount translated content, with the language as its key. */
  readonly onLanguageChange: (language: ReturnType<typeof setLanguage>) => void;
}

export function AppearanceControls({ language, onLanguageChange }: AppearanceControlsProps) {
  const [skin, setSkin] = useState<string>(readStoredSkin);

  function selectSkin(skinId: string) {
    const selected = SKINS.find(({ id }) => id === skinId);
    if (!selected) return;
    setSkin(selected.id);
    setAppSkin(selected.id);
  }

  return (
    <>
      <SelectField label="Skin" value={skin} onChange={({ target }) => selectSkin(target.value)}>
        {SKINS.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </SelectField>
      <SelectField
        label="Language"
        value={language}
        onChange={({ target }) => onLanguageChange(setLanguage(target.value))}
      >
        {LANGUAGE_OPTIONS.map(({ code, label }) => (
          <option key={code} value={code}>
            {label}
          </option>
        ))}
      </SelectField>
    </>
  );
}
