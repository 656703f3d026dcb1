import type { MessageKey, MessageTable } from "../en";

/** Words of the interface that every language translates consistently. The patterns find them in the English texts. */
export const GLOSSARY = {
  approval: /\bapprovals?\b/i,
  bot: /\bbots?\b/i,
  engine: /\bengines?\b/i,
  model: /\bmodels?\b/i,
  routine: /\broutines?\b/i,
  settings: /\bSettings\b/,
  skill: /\bskills?\b/i,
  team: /\bteams?\b/i,
  thread: /\bthreads?\b/i,
  workspace: /\bworkspaces?\b/i,
} as const;

export type CheckName =
  "characters" | "digits" | "ends" | "english" | "glossary" | "labels" | "letters" | "names" | "quotes" | "words";

/** The rules that the translations of one language must follow. */
export interface LanguageChecks {
  readonly name: string;
  readonly table: MessageTable;
  /** Set this once every text is translated: from then on, a missing key fails the test. */
  readonly isComplete: boolean;
  /** Matches the letters that the language is written with. */
  readonly letters: RegExp;
  /** Characters that never occur in this language's texts. */
  readonly wrongCharacters: RegExp;
  /** Pronouns of the form of address that the texts do not use, and words of another variety of the language. */
  readonly wrongWords: RegExp;
  /** Pairs of quotation marks, including the spaces that belong inside them. */
  readonly quotes: readonly (readonly [opening: string, closing: string])[];
  /**
   * The characters that end a text where the English text ends with a full stop, a question mark or an exclamation
   * mark.
   */
  readonly ends: Readonly<Record<"." | "?" | "!", string>>;
  /** Matches the translations of each glossary term. A term may have several accepted translations. */
  readonly glossary: Readonly<Record<keyof typeof GLOSSARY, RegExp>>;
  /** Correct texts that a check rejects. Review a text before adding it here. */
  readonly exceptions: Readonly<Partial<Record<CheckName, readonly MessageKey[]>>>;
}
