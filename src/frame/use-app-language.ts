import { useEffect, useState } from "react";
import { currentLanguage, setLanguage } from "@/lib/language/translate";
import { useAppStore } from "@/store";

/** Speaks the language that the person has chosen, else that of the browser, and answers which one that is. */
export function useAppLanguage(): string {
  const chosen = useAppStore(({ config }) => config?.language);
  const [language, setSpoken] = useState(currentLanguage);
  useEffect(() => {
    if (chosen !== undefined) setSpoken(setLanguage(chosen || navigator.language));
  }, [chosen]);
  return language;
}
