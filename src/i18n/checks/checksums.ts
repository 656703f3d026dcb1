import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { EN_MESSAGES, type MessageKey, type MessageTable } from "../en";
import { TRANSLATED_KEYS } from "./english-only";
import { LANGUAGES } from "./languages";

/** The checksum of the English text from which each translation was made, by message key. */
type Checksums = Readonly<Partial<Record<MessageKey, string>>>;

/** Returns the keys whose translations were not made from the current English text. */
export function outdatedKeys(folder: string, table: MessageTable): MessageKey[] {
  const checksums = readChecksums(folder);
  return TRANSLATED_KEYS.filter((key) => key in table && checksums[key] !== checksumOf(key));
}

/**
 * Records the checksums of new translations. If the English text of an existing translation has changed, its old
 * checksum stays until `isReviewed` is set. Returns a report for the translator, or undefined for an unknown language.
 */
export function updateChecksums(folder: string, isReviewed: boolean): string | undefined {
  const language = LANGUAGES[folder];
  if (!language) return undefined;
  const { name, table } = language;
  const recorded = readChecksums(folder);
  const translated = TRANSLATED_KEYS.filter((key) => key in table);
  const changed = isReviewed ? [] : outdatedKeys(folder, table).filter((key) => key in recorded);
  const checksums = translated.map((key) => [key, changed.includes(key) ? recorded[key] : checksumOf(key)]);
  writeFileSync(checksumFile(folder), `${JSON.stringify(Object.fromEntries(checksums), null, 2)}\n`);

  const missing: Record<string, number> = {};
  for (const key of TRANSLATED_KEYS) {
    const family = key.slice(0, key.indexOf("."));
    if (!(key in table)) missing[family] = (missing[family] ?? 0) + 1;
  }
  const families = Object.entries(missing).map(([family, count]) => `${family} ${count}`);
  return [
    `${name}: ${translated.length} of ${TRANSLATED_KEYS.length} texts are translated.`,
    ...(families.length > 0 ? [`Missing: ${families.join(", ")}`] : []),
    ...(changed.length > 0
      ? ["\nThe English text of these has changed. Revise them, then run this again with --reviewed:"]
      : []),
    ...changed.map((key) => `${key}\n  en: ${EN_MESSAGES[key]}\n  ${folder}: ${table[key]}`),
  ].join("\n");
}

function readChecksums(folder: string): Checksums {
  const file = checksumFile(folder);
  return existsSync(file) ? JSON.parse(readFileSync(file, "utf8")) : {};
}

function checksumOf(key: MessageKey): string {
  return createHash("sha256").update(EN_MESSAGES[key]).digest("hex").slice(0, 6);
}

function checksumFile(folder: string): string {
  return fileURLToPath(new URL(`../${folder}/checksums.json`, import.meta.url));
}
