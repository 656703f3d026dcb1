import { currentLanguage } from "./translate";

/** Formats a count in the current language, such as "12,000". */
export function formatNumber(value: number): string {
  return value.toLocaleString(currentLanguage());
}
