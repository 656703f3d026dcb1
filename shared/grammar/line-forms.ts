import type { HelpEntry } from "./help";

/**
 * A pattern for one line of a message, built from a template like `replace {from} with {to} in {path}`. Quotes and
 * backticks around a slot's value are stripped.
 */
export interface Form<Meaning> {
  readonly help: HelpEntry | undefined;
  readonly exact: RegExp;
  readonly loose: RegExp;
  readonly meaning: (slots: Record<string, string>) => Meaning;
}

export function form<Meaning, Words extends string>(
  words: Words,
  help: HelpEntry | undefined,
  meaning: (slots: Record<SlotsOf<Words>, string>) => Meaning,
): Form<Meaning> {
  return {
    help,
    exact: buildPattern(words, BARE),
    loose: buildPattern(words, { ...BARE, ...BARE_WHEN_LOOSE }),
    // The cast is safe: the pattern has a named group for each slot.
    meaning: meaning as Form<Meaning>["meaning"],
  };
}

type SlotsOf<Words extends string> = Words extends `${string}{${infer Slot}}${infer Rest}`
  ? Slot | SlotsOf<Rest>
  : never;

const QUOTED = '`.+?`|".*?"|“.*?”';

/**
 * The patterns for unquoted slot values, by slot. Those in `BARE_WHEN_LOOSE` apply only to lines that cannot continue a
 * multi-line text.
 */
const BARE: Readonly<Record<string, string>> = {
  count: "\\d+",
  port: "\\d+",
  clock: "\\d{1,2}:\\d{2}",
  options: "[^)]*",
  items: ".+",
  that: ".*",
  receiver: ".+",
  bot: ".+?",
  lines: ".*",
  block: ".*",
  position: "-?\\d+\\s*,\\s*-?\\d+",
  variable: "--[\\w-]+",
};
const BARE_WHEN_LOOSE: Readonly<Record<string, string>> = {
  command: ".+",
  // The @ menu inserts a file's absolute path without quotes. The path may contain spaces and ends with the first file
  // extension.
  path: "\\S+|(?:/|[a-z]:\\\\)(?:(?!\\.[a-z]\\w*,?\\s).)+?\\.\\w+",
  folder: "\\S+",
  address: "\\S+",
  tool: "\\S+",
  name: "[\\w-]+",
  app: ".+",
  account: "\\S+",
  words: ".+",
  layer: "[\\w-]+",
  board: "[\\w-]+",
  property: "[\\w-]+",
};

/**
 * Builds a regular expression that runs in linear time: each slot and the words after it match inside a lookahead,
 * which is never backtracked into, and a run of white space matches only as a whole.
 */
function buildPattern(words: string, bare: Readonly<Record<string, string>>): RegExp {
  const [start = "", ...rest] = `${words}$`.split(/\{(?=\w+\})/);
  const slots = rest.map((piece) => {
    const [slot = "", after = ""] = piece.split("}");
    const value = [QUOTED, bare[slot]].filter(Boolean).join("|");
    return `(?=(?<${slot}>${value})${literalPattern(after)})\\k<${slot}>${literalPattern(after)}`;
  });
  return new RegExp(`^${literalPattern(start)}${slots.join("")}`, "is");
}

function literalPattern(words: string): string {
  return words
    .replace(/[()/.]/g, "\\$&")
    .replace(/: /g, ":\\s*(?!\\s)")
    .replace(/ /g, "(?<!\\s)\\s+(?!\\s)");
}

/** Returns the first form that the line matches, with its slot values. */
export function matchForm<Meaning>(
  forms: readonly Form<Meaning>[],
  line: string,
  how: "exact" | "loose",
): { form: Form<Meaning>; slots: Record<string, string> } | undefined {
  const plain = stripLeadIn(line);
  const texts = [plain, plain.replace(/(?<![.!?])[.!?]+$/, "")];
  for (const pattern of how === "exact" ? (["exact"] as const) : (["exact", "loose"] as const)) {
    for (const text of texts) {
      for (const form of forms) {
        const found = form[pattern].exec(text);
        if (found) return { form, slots: unquoteSlots(found.groups ?? {}) };
      }
    }
  }
  return undefined;
}

/** Strips list markers, mentions and polite words from the start of a line. */
function stripLeadIn(line: string): string {
  const leadIn = /^(?:\+\s*|(?:[-*•]|\d+[.)]|@\S+|(?:please|now|then|and|also|can you|could you|would you)\b,?)\s+)/i;
  let plain = line;
  while (leadIn.test(plain)) plain = plain.replace(leadIn, "");
  return plain;
}

function unquoteSlots(slots: Record<string, string | undefined>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(slots).map(([slot, value = ""]) => {
      const isLiteral = slot !== "lines" && slot !== "block" && /^(`.*`|".*"|“.*”)$/s.test(value);
      return [slot, isLiteral ? value.slice(1, -1) : value.trim()];
    }),
  );
}
