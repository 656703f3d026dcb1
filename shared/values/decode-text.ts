import { isText, utf16Of } from "./is-text";

/**
 * The code pages in which older programs write text, by language or script. Excel uses them for CSV files. All other
 * languages have the Western one.
 */
const CODE_PAGES: Readonly<Record<string, string>> = {
  ...{ Jpan: "shift_jis", Kore: "euc-kr", Hans: "gb18030", Hant: "big5" },
  ...{ Cyrl: "windows-1251", Grek: "windows-1253", Hebr: "windows-1255", Arab: "windows-1256", Thai: "windows-874" },
  ...{ pl: "windows-1250", cs: "windows-1250", sk: "windows-1250", hu: "windows-1250", tr: "windows-1254" },
};

/**
 * Decodes text in UTF-8, in UTF-16 with a byte order mark, or in the code page that older programs use in this locale.
 * Returns undefined if the bytes are not text.
 */
export function decodeText(bytes: Uint8Array, locale = systemLocale()): string | undefined {
  const utf16 = utf16Of(bytes);
  if (utf16) return new TextDecoder(utf16).decode(bytes);
  if (!isText(bytes)) return undefined;
  const { language, script = "" } = new Intl.Locale(locale).maximize();
  const codePage = CODE_PAGES[language] ?? CODE_PAGES[script];
  return (
    decodeStrictly(bytes, "utf-8") ??
    (codePage ? decodeStrictly(bytes, codePage) : undefined) ??
    // Without `stream`, Node.js 20 decodes this code page as Latin-1, which has no "€".
    new TextDecoder("windows-1252").decode(bytes, { stream: true })
  );
}

function decodeStrictly(bytes: Uint8Array, encoding: string): string | undefined {
  try {
    return new TextDecoder(encoding, { fatal: true }).decode(bytes);
  } catch {
    return undefined;
  }
}

function systemLocale(): string {
  return new Intl.DateTimeFormat().resolvedOptions().locale;
}
