import { DE_MESSAGES } from "@/i18n/de";
import { EN_MESSAGES, type MessageKey, type MessageTable } from "@/i18n/en";

export type { MessageKey, MessageTable };

/** Requires a value for each placeholder in the key's text. A key typed only as `MessageKey` accepts any values. */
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

/** The longest hyphen-separated prefix of the tag that is a known code, or "en". */
export function matchLanguage(tag: string | undefined, codes: { has(code: string): boolean }): string {
  let candidate = (tag ?? "").toLowerCase();
  while (candidate !== "") {
    if (codes.has(candidate)) return candidate;
    candidate = candidate.slice(0, Math.max(0, candidate.lastIndexOf("-")));
  }
  return "en";
}

/** Sets the language and returns its code. It notifies no one: the caller must re-render. */
export function setLanguage(tag?: string): string {
  currentCode = matchLanguage(tag, LANGUAGE_TABLES);
  currentTable = LANGUAGE_TABLES.get(currentCode) ?? EN_MESSAGES;
  // Screen readers choose their voice by the `lang` attribute.
  const spoken = currentTable === EN_MESSAGES ? "en" : currentCode;
  globalThis.document?.documentElement.setAttribute("lang", spoken);
  return currentCode;
}

/** The current language code, also used as the locale for dates and numbers. */
export function currentLanguage(): string {
  return currentCode;
}

/** Returns a key's text in the current language. Placeholders without a value are left as they are. */
export function translate<Key extends MessageKey>(key: Key, params?: MessageParams<Key>): string;
export function translate(key: MessageKey, params?: MessageParams): string {
  const text = currentTable[key] ?? EN_MESSAGES[key] ?? "";
  if (!params) return text;
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(params, name) ? String(params[name]) : placeholder,
  );
}

/** Translates a key that arrives as data. Returns the fallback if the catalogue does not have the key. */
export function translateOr(key: string | undefined, fallback: string): string;
export function translateOr(key: string | undefined, fallback?: string): string | undefined;
export function translateOr(key: string | undefined, fallback?: string): string | undefined {
  return key && isMessageKey(key) ? translate(key) : fallback;
}

function isMessageKey(key: string): key is MessageKey {
  return Object.hasOwn(EN_MESSAGES, key);
}
