import { eld } from "eld/medium";
import { describe, expect, test } from "vitest";
import { outdatedKeys } from "./checks/checksums";
import { CITED_LABELS } from "./checks/cited-labels";
import { TRANSLATED_KEYS } from "./checks/english-only";
import { type CheckName, GLOSSARY } from "./checks/language-checks";
import { LANGUAGES } from "./checks/languages";
import { EN_MESSAGES, type MessageKey } from "./en";

/** Tokens that a translation contains exactly as often as English. The user types "REPLACE" and "DELETE". */
const PRESERVED_TOKENS = /\{\w+\}|[…→←·×•↑↓⌘$%]|Orvane|REPLACE|DELETE|^\s|\s$/g;

const NAMES =
  /Zoravar|Quarnel|Sonvik|Grok|xAI|Claude|Codex|ChatGPT|Anthropic|OpenAI|OpenRouter|Google( Play)?|App Store|TestFlight|Gmail|Slack|GitHub|Notion|Tailscale|Docker|Podman|Cua\b|Whisper|ElevenLabs|Composio|macOS|Windows|Linux|Android|iPhone|Ubuntu|API/g;

/** Words that every language may write in Latin letters. */
const LATIN_WORDS =
  /\{\w+\}|\b[A-Z][A-Z\d]+\b|\b[a-z]+\.[a-z]+\b|\b(Alt|Ctrl|Esc|Shift|Enter|Wi-Fi|Bash|Webhook|Box)\b/g;

const languages = Object.entries(LANGUAGES).map(([folder, language]) => ({ folder, language, name: language.name }));

describe.each(languages)("$name", ({ folder, language }) => {
  const { table } = language;
  const translated = (Object.keys(table) as MessageKey[]).map((key) => ({
    key,
    english: EN_MESSAGES[key],
    text: table[key] ?? "",
  }));

  /** Fails with the key, the English text and the translation of each text that `isWrong` finds. */
  const expectNone = (isWrong: (text: (typeof translated)[number]) => boolean, check?: CheckName): void => {
    const exceptions = new Set(check && language.exceptions[check]);
    const wrong = translated.filter((text) => !exceptions.has(text.key) && isWrong(text));
    expect(wrong.map(({ key, english, text }) => `${key}\n  en: ${english}\n  ${folder}: ${text}`).join("\n")).toBe("");
  };

  test("has the expected keys", () => {
    const expected = new Set(TRANSLATED_KEYS);
    expectNone(({ key }) => !expected.has(key));
    if (language.isComplete) expect(TRANSLATED_KEYS.filter((key) => table[key] === undefined)).toEqual([]);
  });

  test("follows the current English texts (otherwise, run scripts/translations.mjs)", () => {
    const outdated = new Set(outdatedKeys(folder, table));
    expectNone(({ key }) => outdated.has(key));
  });

  test("has only plain, single-line texts", () => {
    expectNone(({ text }) => /^\s*$|[\n\r\t]|\.\.\.|<\/?[a-z][^>]*>|&[a-z]+;/i.test(text));
  });

  test("preserves placeholders, symbols and the words that the user types", () => {
    const tokens = (text: string) => (text.match(PRESERVED_TOKENS) ?? []).sort().join("");
    expectNone(({ english, text }) => tokens(english) !== tokens(text));
  });

  test("preserves names", () => {
    const names = (text: string) => [...new Set(text.match(NAMES))].sort().join();
    expectNone(({ english, text }) => names(english) !== names(text), "names");
  });

  test("preserves numbers", () => {
    const numbersIn = (text: string) => (text.replace(/(?<=\d)[,. ](?=\d{3})/g, "").match(/\d+/g) ?? []).sort().join();
    expectNone(({ english, text }) => numbersIn(english) !== numbersIn(text), "digits");
  });

  test("is written in its own script", () => {
    const isForeign = (text: string) =>
      /\p{Letter}/u.test(
        text
          .replace(LATIN_WORDS, "")
          .replace(NAMES, "")
          .replace(/Orvane/g, ""),
      ) && !language.letters.test(text.replace(LATIN_WORDS, ""));
    expectNone(({ text }) => isForeign(text), "letters");
    expectNone(({ text }) => language.wrongCharacters.test(text.replace(/\{\w+\}/g, "")), "characters");
  });

  test("contains no English sentence", () => {
    eld.setLanguageSubset(["en", folder.slice(0, 2)]);
    const isEnglish = (sentence: string) => {
      const words = sentence
        .replace(LATIN_WORDS, "")
        .replace(NAMES, "")
        .replace(/Orvane/g, "");
      return (words.match(/\p{Letter}{2,}/gu)?.length ?? 0) > 3 && eld.detect(words).language === "en";
    };
    expectNone(({ text }) => text.split(/(?<=[.?!:;]) /).some(isEnglish), "english");
  });

  test("uses the terms of the glossary", () => {
    const terms = Object.entries(GLOSSARY) as [keyof typeof GLOSSARY, RegExp][];
    const breaksGlossary = (english: string, text: string) =>
      terms.some(
        ([term, pattern]) =>
          pattern.test(english.replace(/\{\w+\}|Grok Bot/g, "")) && !language.glossary[term].test(text),
      );
    expectNone(({ english, text }) => breaksGlossary(english, text), "glossary");
  });

  test("addresses the user in one way", () => {
    expectNone(({ text }) => language.wrongWords.test(text), "words");
  });

  test("uses its own quotation marks, in pairs", () => {
    const MCP_CONFIG = '{"mcpServers": {…}}';
    const isMisquoted = (text: string) => {
      const rest = language.quotes.reduce(
        (left, [opening, closing]) =>
          left.replace(new RegExp(`${opening}[^${opening.trim()}${closing.trim()}]+${closing}`, "g"), ""),
        text.replace(MCP_CONFIG, ""),
      );
      return /["“”„«»‹›「」『』［］]/.test(rest);
    };
    expectNone(({ text }) => isMisquoted(text), "quotes");
  });

  test("ends sentences as English does, with its own signs", () => {
    const signs = Object.entries(language.ends);
    const endsAlike = (english: string, text: string) => {
      const expected = signs.find(([sign]) => english.endsWith(sign))?.[1];
      return expected ? text.endsWith(expected) : !/[.?!。？！।]$/.test(text);
    };
    expectNone(({ english, text }) => !endsAlike(english, text), "ends");
  });

  test("names each control as the control's label does", () => {
    const label = (key: MessageKey) => (table[key] ?? "").replace("…", "").toLowerCase();
    expectNone(
      ({ key, text }) => CITED_LABELS[key]?.some((cited) => !text.toLowerCase().includes(label(cited))) ?? false,
      "labels",
    );
  });
});
