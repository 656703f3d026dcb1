import { useState } from "react";
import { LANGUAGE_OPTIONS, setLanguage } from "@/lib/language/translate";
import { useLanguage } from "@/lib/language/use-language";
import { readStoredSkin, SKINS, setAppSkin } from "@/lib/skins/skins";
import { SelectField } from "@/ui";

export function AppearanceControls() {
  const language = useLanguage();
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
      <SelectField label="Language" value={language.code} onChange={({ target }) => setLanguage(target.value)}>
        {LANGUAGE_OPTIONS.map(({ code, label }) => (
          <option key={code} value={code}>
            {label}
          </option>
        ))}
      </SelectField>
    </>
  );
}
