import { ignored } from "@shared/errors/ignored";
import type { EN_MESSAGES, MessageKey, MessageTable } from "@/i18n/en";
import { START_MESSAGES } from "@/i18n/en/start-messages";
import { createResponseOrder } from "../loading/response-order";
import { Observable } from "../observable/observable";

export type { MessageKey, MessageTable };

/** Requires a value for each placeholder in the key's text. A key typed only as `MessageKey` accepts any values. */
export type MessageParams<Key extends MessageKey = MessageKey> = [MessageKey] extends [Key]
  ? Values<string>
  : Key extends MessageKey
    ? Values<PlaceholderIn<(typeof EN_MESSAGES)[Key]>>
    : never;

type Values<Name extends string> = Readonly<Record<Name, string | number>>;

type PlaceholderIn<Text> = Text extends `${string}{${infer Name}}${infer Rest}` ? Name | PlaceholderIn<Rest> : never;

type LoadTable = () => Promise<MessageTable>;

const loadPortuguese: LoadTable = async () => (await import("@/i18n/pt")).PT_MESSAGES;
const loadTraditionalChinese: LoadTable = async () => (await import("@/i18n/zh-hant")).ZH_HANT_MESSAGES;

/** The English texts that have loaded. Other languages fall back to them. */
const english: Partial<Record<MessageKey, string>> = { ...START_MESSAGES };

let laterMessages: Promise<void> | undefined;

/** Loads the English texts that the first screen does not need. */
export function loadLaterMessages(): Promise<void> {
  laterMessages ??= addLaterMessages().catch((error) => {
    laterMessages = undefined;
    throw error;
  });
  return laterMessages;
}

async function addLaterMessages(): Promise<void> {
  Object.assign(english, (await import("@/i18n/en/later-messages")).LATER_MESSAGES);
}

/** Loads each language's messages from a separate chunk on first use. Several language codes may share one table. */
export const LANGUAGE_TABLES: ReadonlyMap<string, LoadTable> = new Map<string, LoadTable>([
  ["en", async () => english],
  ["de", async () => (await import("@/i18n/de")).DE_MESSAGES],
  ["es", async () => (await import("@/i18n/es")).ES_MESSAGES],
  ["fr", async () => (await import("@/i18n/fr")).FR_MESSAGES],
  ["hi", async () => (await import("@/i18n/hi")).HI_MESSAGES],
  ["ja", async () => (await import("@/i18n/ja")).JA_MESSAGES],
  ["pt", loadPortuguese],
  ["pt-br", loadPortuguese],
  ["zh", async () => (await import("@/i18n/zh")).ZH_MESSAGES],
  ["zh-hant", loadTraditionalChinese],
  ["zh-hk", loadTraditionalChinese],
  ["zh-mo", loadTraditionalChinese],
  ["zh-tw", loadTraditionalChinese],
  ["uk", async () => (await import("@/i18n/uk")).UK_MESSAGES],
]);

/** The languages in the picker. Labels are written in their own language and never translated. */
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

interface Language {
  readonly code: string;
  readonly table: MessageTable;
  /** Whether the last selected language could not be loaded, so that the previous one remains current. */
  readonly isFallback: boolean;
}

/** The current language. Components read it with `useLanguage`. */
export const language = new Observable<Language>({ code: "en", table: english, isFallback: false });

const requests = createResponseOrder();

/** The longest hyphen-separated prefix of the tag that is a known code, or "en". */
export function matchLanguage(tag: string | undefined, codes: { has(code: string): boolean }): string {
  let candidate = (tag ?? "").toLowerCase();
  while (candidate !== "") {
    if (codes.has(candidate)) return candidate;
    candidate = candidate.slice(0, Math.max(0, candidate.lastIndexOf("-")));
  }
  return "en";
}

/** Makes a language current once its table has loaded. The last call wins, however long the tables take to load. */
export async function setLanguage(tag?: string): Promise<void> {
  const code = matchLanguage(tag, LANGUAGE_TABLES);
  const isNewest = requests.beginRequest();
  const table = await loadLanguage(code).catch(ignored("`isFallback` reports it"));
  if (!isNewest()) return;
  if (!table) return language.change({ isFallback: true });
  // Screen readers choose their voice by the `lang` attribute, and browsers the glyph forms of Chinese and Japanese.
  globalThis.document?.documentElement.setAttribute("lang", code);
  language.change({ code, table, isFallback: false });
}

/** Loads a language's table without making it current. Rejects if it cannot be loaded. */
export async function loadLanguage(tag?: string): Promise<MessageTable | undefined> {
  return LANGUAGE_TABLES.get(matchLanguage(tag, LANGUAGE_TABLES))?.();
}

/** The current language code, also used as the locale for dates and numbers. */
export function currentLanguage(): string {
  return language.get().code;
}

/** Returns a key's text in the current language. Placeholders without a value are left as they are. */
export function translate<Key extends MessageKey>(key: Key, params?: MessageParams<Key>): string;
export function translate(key: MessageKey, params?: MessageParams): string {
  const text = language.get().table[key] ?? english[key] ?? "";
  if (!params) return text;
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(params, name) ? String(params[name]) : placeholder,
  );
}

/** The keys of texts that contain a number. The singular form has the same key with the suffix "One". */
export type CountKey = { [Key in MessageKey]: `${Key}One` extends MessageKey ? Key : never }[MessageKey];

/** Returns the text for an amount, in the singular or plural form of the current language. */
export function translateCount(key: CountKey, count: number): string {
  const isSingular = new Intl.PluralRules(currentLanguage()).select(count) === "one";
  return translate(isSingular ? `${key}One` : key, { count });
}

/**
 * Lower-cases a label's first letter for use within a sentence. German labels stay unchanged, because German nouns are
 * capitalised.
 */
export function continueSentence(label: string): string {
  return currentLanguage() === "de" ? label : label.charAt(0).toLowerCase() + label.slice(1);
}

/** Translates a key that is only known at run time. Returns the fallback if the catalogue does not contain the key. */
export function translateOr(key: string | undefined, fallback: string): string;
export function translateOr(key: string | undefined, fallback?: string): string | undefined;
export function translateOr(key: string | undefined, fallback?: string): string | undefined {
  return key && isMessageKey(key) ? translate(key) : fallback;
}

function isMessageKey(key: string): key is MessageKey {
  return Object.hasOwn(english, key);
}
