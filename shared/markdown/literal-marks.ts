import { attention } from "micromark-core-commonmark";
import type { Code, Construct, Resolver, Token, Tokenizer } from "micromark-util-types";

/** The characters before and after each delimiter run, which is a sequence of equal marks such as `**` or `_`. */
const neighbours = new WeakMap<Token, string>();

const tokenize: Tokenizer = function (effects, ok, nok) {
  const before = characterOf(this.previous);
  return attention.tokenize.call(
    this,
    effects,
    (after) => {
      const run = this.events.at(-1)?.[1];
      if (run) neighbours.set(run, before + characterOf(after));
      return ok(after);
    },
    nok,
  );
};

const resolveAll: Resolver = (events, context) => {
  /** Delimiter runs that are plain text. */
  const literal = new Set<Token>();
  /** Delimiter runs that begin or end emphasis. */
  const paired = new Set<Token>();
  /**
   * Delimiter runs inside words that form no pair with the previous or the next run. They are plain text unless they
   * are also in `paired`.
   */
  const unpaired = new Set<Token>();
  const previousRuns = new Map<string, Token>();
  const equalRuns = new Map<string, Token>();
  for (const [kind, run] of events) {
    if (kind !== "enter" || run.type !== "attentionSequence") continue;
    const marks = context.sliceSerialize(run);
    const textBehind = (opener: Token) => context.sliceSerialize({ start: opener.end, end: run.start });

    const previous = previousRuns.get(marks.charAt(0));
    previousRuns.set(marks.charAt(0), run);
    if (previous?._open && run._close) {
      const opening = context.sliceSerialize(previous);
      const text = textBehind(previous);
      if (isMask(opening, text, marks) || CODE_NAME_PATTERN.test(opening + text + marks))
        literal.add(previous).add(run);
    }
    if (isLiteral(marks, neighbours.get(run) ?? "")) literal.add(run);

    // Check each pair of equal runs, because CommonMark would make the text between them bold or italic.
    const opener = equalRuns.get(marks);
    equalRuns.set(marks, run);
    if (!opener || !marks.startsWith("*")) continue;
    const text = textBehind(opener);
    const isPair = opener._open && run._close;
    if (isPair && marks === "*" && WILDCARD_TEXT_PATTERN.test(text)) literal.add(opener).add(run);
    if (isPair && isEmphasis(marks, opener, text, run)) paired.add(opener).add(run);
    else if (isPair && !isInWord(opener)) {
      // This run is plain text. The opener can still pair with a later run, as in `*for Lehrer*innen*`.
      literal.add(run);
      equalRuns.set(marks, opener);
    } else for (const one of [opener, run]) if (isInWord(one)) unpaired.add(one);
  }
  for (const run of unpaired) if (!paired.has(run)) literal.add(run);
  for (const run of literal) Object.assign(run, { _open: false, _close: false });
  return attention.resolveAll?.(events, context) ?? events;
};

/**
 * CommonMark's emphasis, except for marks that are probably plain text: the blanks of a form (`__/__/____`), masked
 * digits (`****-****-1234`), names (`__init__.py`), wildcards (`COUNT(*)`, `src/*.ts`), and asterisks between words or
 * numbers (`2*π*r`).
 */
export const emphasis: Construct = { ...attention, tokenize, resolveAll };

/** Matches well-known names in code, such as `__init__`. Other words between double underscores are bold text. */
const CODE_NAME_PATTERN = /^__(?:init|main|name|str|repr|dict|pycache|tests|mocks|snapshots)__$/;

/** Whether only separators stand between two runs of marks, as in the blanks of a form (`__/__`) or masked digits. */
function isMask(opener: string, text: string, closer: string): boolean {
  return /^[\s/.,:()–-]+$/.test(text) && /__|\*{3}/.test(opener + text + closer);
}

/**
 * Whether a run of marks is plain text because of the characters around it: a multiplication sign between digits, a
 * wildcard that is alone in brackets, quotes or slashes, as in "COUNT(*)", or a blank to fill in, as in "(____ %)".
 */
export function isLiteral(marks: string, around: string): boolean {
  if (/^_{3,}$/.test(marks) && BLANK_PATTERN.test(around)) return true;
  return /^(?:\(\)|\[\]|“”|(["'/|-])\1)$/.test(around) || (marks === "*" && /^\d\d$/.test(around));
}

/** Matches the characters around underscores that neither begin nor end emphasis, as in "$____, " or "(____ %)". */
const BLANK_PATTERN = /^(?:[\s([{„“‘"'$€£/=<>+–-][^\p{L}\p{N}]|:[^\p{L}\p{N}\s])$/u;

/** Matches the text between two wildcards, as in "*.*", "src/*.ts and lib/*.ts" or "/api/*, /auth/*". */
const WILDCARD_TEXT_PATTERN = /^(?:[./]$|[,;)][\s\S]*[./]$|\.\w[\s\S]*[(/|;_$"',~]$)/;

/** Digits, and the letters of scripts that separate words by spaces. */
const WORD = "\\p{Script=Latin}\\p{Script=Greek}\\p{Script=Cyrillic}\\p{N}";
/** Matches the characters around a run that is inside a word, or in a product such as `(a+b)*2*c`. */
const IN_WORD_PATTERN = new RegExp(`^[${WORD})%][${WORD}(]$`, "u");

function isInWord(run: Token): boolean {
  return IN_WORD_PATTERN.test(neighbours.get(run) ?? "");
}

/**
 * Whether asterisks enclose emphasis, although one of them may stand inside a word. Part of a word may be bold
 * (`pho**to**graphy`), but a single asterisk there is a multiplication sign (`a*b*c`) or a gender star
 * (`Lehrer*innen`).
 */
function isEmphasis(marks: string, opener: Token, text: string, closer: Token): boolean {
  const isStartInWord = isInWord(opener);
  const isEndInWord = isInWord(closer);
  if (isStartInWord && isEndInWord) return marks !== "*" && /^[\p{L}\p{N}]+$/u.test(text);
  if (marks !== "*" || !/\s/.test(text)) return true;
  // Emphasis may end before the last letter of a word only if that is an "s", as in `*Dagens Nyheter*s`.
  return !isStartInWord && (!isEndInWord || neighbours.get(closer)?.[1] === "s");
}

function characterOf(code: Code): string {
  return code === null || code < 0 ? " " : String.fromCharCode(code);
}
