import { attention } from "micromark-core-commonmark";
import type { Code, Construct, Resolver, Token, Tokenizer } from "micromark-util-types";

/** The characters before and after each run of marks. */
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
  const literal = new Set<Token>();
  const previousRuns = new Map<string, Token>();
  const openers = new Map<string, Token>();
  for (const [kind, run] of events) {
    if (kind !== "enter" || run.type !== "attentionSequence") continue;
    const marks = context.sliceSerialize(run);
    const textBehind = (opener: Token) => context.sliceSerialize({ start: opener.end, end: run.start });

    // Only separators between two runs, as in `__/__`
    const previous = previousRuns.get(marks.charAt(0));
    previousRuns.set(marks.charAt(0), run);
    if (previous?._open && run._close && isMask(context.sliceSerialize(previous), textBehind(previous), marks))
      literal.add(previous).add(run);
    if (isLiteral(marks, neighbours.get(run) ?? "")) literal.add(run);

    // Two runs of equal length would enclose bold or italic words.
    const opener = openers.get(marks);
    openers.set(marks, run);
    if (!opener?._open || !run._close || !marks.startsWith("*")) continue;
    const text = textBehind(opener);
    if (isInsideWords(opener, marks + text, run)) literal.add(opener).add(run);
    else if (!literal.has(opener)) openers.delete(marks);
    else if (/^\w+$/.test(text)) literal.add(run); // without its opener, it would pair with a later run
  }
  for (const run of literal) Object.assign(run, { _open: false, _close: false });
  return attention.resolveAll?.(events, context) ?? events;
};

/**
 * CommonMark's emphasis, without marks that its rules mistake for it: the blanks of a form (`__/__/____`), masked
 * digits (`****-****-1234`), wildcards (`COUNT(*)`), and operators beside numbers (`8*5*52`, `x**2 + y**2`).
 */
export const emphasis: Construct = { ...attention, tokenize, resolveAll };

function isMask(opener: string, text: string, closer: string): boolean {
  return /^[\s/.,:()–-]+$/.test(text) && /__|\*{3}/.test(opener + text + closer);
}

/**
 * Whether a run of marks is plain text because of the characters around it: a multiplication sign between digits, or a
 * wildcard that is alone in brackets, quotes or slashes, as in "COUNT(*)".
 */
export function isLiteral(marks: string, around: string): boolean {
  return /^(?:\(\)|\[\]|“”|(["'/|-])\1)$/.test(around) || (marks === "*" && /^\d\d$/.test(around));
}

/**
 * Whether both runs stand inside words: in two words (`the d**n b**l`), or beside a number or parenthesis. A part of a
 * word may be bold there, as in `3**rd**place`.
 */
function isInsideWords(opener: Token, marksAndText: string, closer: Token): boolean {
  const around = `${neighbours.get(opener)}${neighbours.get(closer)}`;
  if (/^[a-z\d]{4}$/i.test(around) && /\s/.test(marksAndText)) return true;
  return /^(?:[\d)%][a-z\d]{3}|[a-z\d]{3}[\d(])$/i.test(around) && !/^\*\*\w+$/.test(marksAndText);
}

function characterOf(code: Code): string {
  return code === null || code < 0 ? " " : String.fromCharCode(code);
}
