import { EN_MESSAGES, type MessageKey } from "../en";

/** Texts that are not translated: every language shows them in English. */
const ENGLISH_ONLY = /^(rooms|ide)\./;

/** The keys that each complete translation has, in the order of the English catalogue. */
export const TRANSLATED_KEYS: readonly MessageKey[] = (Object.keys(EN_MESSAGES) as MessageKey[]).filter(
  (key) => !ENGLISH_ONLY.test(key),
);
