import { DE_MESSAGES } from "@/i18n/de";
import { EN_MESSAGES, type MessageKey, type MessageTable } from "@/i18n/en";

export type { MessageKey, MessageTable };

/** A value for each placeholder of the text, so that none is forgotten. For a key known only as `MessageKey`, any values. */
export type MessageParams<Key extends MessageKey = MessageKey> = [MessageKey] extends [Key]
  ? Values<string>
  : Key extends MessageKey
    ? Values<PlaceholderIn<(typeof EN_MESSAGES)[Key]>>
    : never;

type Values<Name extends string> = Readonly<Record<Name, string | number>>;

type PlaceholderIn<Text> = Text extends `${string}{${infer Name}}${infer Rest}` ? Name | PlaceholderIn<Rest> : never;

/** Several codes may share one table. A language whose table has not been written yet shows English. */
export const LANGUAGE_TABLES: ReadonlyMap<string, MessageTable> = new Map<string, MessageTable>([
  ["en", EN_MESSAGES],
  ["de", DE_MESSAGES],
  ["es", EN_MESSAGES],
  ["fr", EN_MESSAGES],
  ["hi", EN_MESSAGES],
  ["ja", EN_MESSAGES],
  ["pt", EN_MESSAGES],
  ["pt-br", EN_MESSAGES],
  ["zh", EN_MESSAGES],
  ["zh-hant", EN_MESSAGES],
  ["zh-hk", EN_MESSAGES],
  ["zh-mo", EN_MESSAGES],
  ["zh-tw", EN_MESSAGES],
  ["uk", EN_MESSAGES],
]);

/** What the language picker offers. Labels are written in their own language and never translated. */
export const LANGUAGE_OPTIONS = [
  { code: "en", label: "English" },
  { code: "de", label: "Deutsch" },
  { code: "es", label: "Español" },
  { code: "fr", label: "Français" },
  { code: "hi", label: "हिन्दी" },
  { code: "ja", label: "日本語" },
  { code: "pt-br", label: "Português (Brasil)" },
  { code: "zh", label: "简体中文" },
  { code: "zh-tw", label: "繁體中文（台灣）" },
  { code: "uk", label: "Українська" },
] as const;

let currentCode = "en";
let currentTable: MessageTable = EN_MESSAGES;

/** The longest known beginning of the tag, cut at its dashes; English when none is known. */
export function matchLanguage(tag: string | undefined, codes: { has(code: string): boolean }): string {
  let candidate = (tag ?? "").toLowerCase();
  while (candidate !== "") {
    if (codes.has(candidate)) return candidate;
    candidate = candidate.slice(0, Math.max(0, candidate.lastIndexOf("-")));
  }
  return "en";
}

/** Makes a language current and answers its code. Nobody is notified: whoever calls this draws again. */
export function setLanguage(tag?: string): string {
  currentCode = matchLanguage(tag, LANGUAGE_TABLES);
  currentTable = LANGUAGE_TABLES.get(currentCode) ?? EN_MESSAGES;
  // Screen readers choose their voice by it.
  const spoken = currentTable === EN_MESSAGES ? "en" : currentCode;
  globalThis.document?.documentElement.setAttribute("lang", spoken);
  return currentCode;
}

/** The current code, which is also the locale for dates and numbers in the app's language. */
export function currentLanguage(): string {
  return currentCode;
}

/** The text of a key in the current language. Without values, its placeholders stay as they are. */
export function translate<Key extends MessageKey>(key: Key, params?: MessageParams<Key>): string;
export function translate(key: MessageKey, params?: MessageParams): string {
  const text = currentTable[key] ?? EN_MESSAGES[key] ?? "";
  if (!params) return text;
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(params, name) ? String(params[name]) : placeholder,
  );
}

/** For keys that arrive as data: the fallback stands in for a key that the catalogue does not know. */
export function translateOr(key: string | undefined, fallback: string): string;
export function translateOr(key: string | undefined, fallback?: string): string | undefined;
export function translateOr(key: string | undefined, fallback?: string): string | undefined {
  return key && isMessageKey(key) ? translate(key) : fallback;
}

function isMessageKey(key: string): key is MessageKey {
  return Object.hasOwn(EN_MESSAGES, key);
}
