import { german } from "./de";
import { spanish } from "./es";
import { french } from "./fr";
import { hindi } from "./hi";
import { japanese } from "./ja";
import type { LanguageChecks } from "./language-checks";
import { portuguese } from "./pt";
import { ukrainian } from "./uk";
import { simplifiedChinese } from "./zh";
import { traditionalChinese } from "./zh-hant";

/** All translations, by the name of their folder. */
export const LANGUAGES: Readonly<Record<string, LanguageChecks>> = {
  de: german,
  es: spanish,
  fr: french,
  hi: hindi,
  ja: japanese,
  pt: portuguese,
  zh: simplifiedChinese,
  "zh-hant": traditionalChinese,
  uk: ukrainian,
};
