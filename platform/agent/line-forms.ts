import type { HelpEntry } from "./help";

/**
 * Forms that one line of a message may have, written as a person reads them: `replace {from} with {to} in {path}`.
 * Quotes and backticks around what fills a slot are taken off.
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
    exact: pattern(words, BARE),
    loose: pattern(words, { ...BARE, ...BARE_WHEN_LOOSE }),
    // the pattern has a group for each of these slots
    meaning: meaning as Form<Meaning>["meaning"],
  };
}

type SlotsOf<Words extends string> = Words extends `${string}{${infer Slot}}${infer Rest}`
  ? Slot | SlotsOf<Rest>
  : never;

const QUOTED = '`.+?`|".*?"|“.*?”';

/** What may stand in a slot without quotes: always, or only where the line can't be the middle of a longer text. */
const BARE: Readonly<Record<string, string>> = {
  count: "\\d+",
  port: "\\d+",
  options: "[^)]*",
  items: ".+",
  that: ".*",
  receiver: ".+",
  bot: ".+?",
  lines: ".*",
  block: ".*",
};
const BARE_WHEN_LOOSE: Readonly<Record<string, string>> = {
  command: ".+",
  path: "\\S+",
  folder: "\\S+",
  address: "\\S+",
  tool: "\\S+",
  app: ".+",
  words: ".+",
};

function pattern(words: string, bare: Readonly<Record<string, string>>): RegExp {
  const source = words.split(/\{(\w+)\}/).map((piece, index) => {
    if (index % 2 === 1) return `(?<${piece}>${[QUOTED, bare[piece]].filter(Boolean).join("|")})`;
    return piece
      .replace(/[()/.]/g, "\\$&")
      .replace(/: /g, ":\\s*")
      .replace(/ /g, "\\s+");
  });
  return new RegExp(`^${source.join("")}$`, "i");
}

/** The first form that a line has, with what fills its slots. */
export function match<Meaning>(
  forms: readonly Form<Meaning>[],
  line: string,
  how: "exact" | "loose",
): { form: Form<Meaning>; slots: Record<string, string> } | undefined {
  const plain = withoutManners(line);
  const texts = [plain, plain.replace(/[.!?]+$/, "")];
  for (const pattern of how === "exact" ? (["exact"] as const) : (["exact", "loose"] as const)) {
    for (const text of texts) {
      for (const form of forms) {
        const found = form[pattern].exec(text);
        if (found) return { form, slots: unquoted(found.groups ?? {}) };
      }
    }
  }
  return undefined;
}

/** Without the mark of a list, a mention and the polite words before a request. */
function withoutManners(line: string): string {
  const manners = /^(?:\+\s*|(?:[-*•]|\d+[.)]|@\S+|(?:please|now|then|and|also|can you|could you|would you)\b,?)\s+)/i;
  let plain = line;
  while (manners.test(plain)) plain = plain.replace(manners, "");
  return plain;
}

function unquoted(slots: Record<string, string | undefined>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(slots).map(([slot, value = ""]) => {
      const isLiteral = slot !== "lines" && slot !== "block" && /^(`.*`|".*"|“.*”)$/s.test(value);
      return [slot, isLiteral ? value.slice(1, -1) : value.trim()];
    }),
  );
}
