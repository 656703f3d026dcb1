interface Fence {
  readonly char: string;
  readonly length: number;
}

/**
 * Replaces the code, block quotes and URLs in a Markdown text with spaces, so that all other characters keep their
 * positions. Look for a bot's mentions in the result: a file or page that it quotes must not give work to other bots.
 */
export function blankQuotations(text: string): string {
  const mask = maskCodeRegions(text);
  const withoutCode = text.replace(/[^\n]/g, (character, index: number) => (mask[index] ? " " : character));
  return withoutCode.replace(/^ {0,3}>.*|https?:\/\/[^\s<>"'`\])]+/gm, (quoted) => " ".repeat(quoted.length));
}

/** Returns for each character of a Markdown text whether it is inside a fenced code block or an inline code span. */
export function maskCodeRegions(text: string): readonly boolean[] {
  const mask = new Array<boolean>(text.length).fill(false);
  let fence: Fence | undefined;
  let paragraphStart: number | undefined;
  let start = 0;
  for (const line of text.split("\n")) {
    const opened = fence ? undefined : fenceOpening(line);
    if (fence || opened) {
      endParagraph(start);
      mask.fill(true, start, start + line.length + 1);
      fence = fence && isFenceClose(line, fence) ? undefined : (fence ?? opened);
    } else if (line.trim() === "") endParagraph(start);
    else paragraphStart ??= start;
    start += line.length + 1;
  }
  endParagraph(text.length);
  return mask.slice(0, text.length);

  function endParagraph(end: number): void {
    if (paragraphStart === undefined) return;
    for (const [from, to] of codeSpans(text.slice(paragraphStart, end))) {
      mask.fill(true, paragraphStart + from, paragraphStart + to);
    }
    paragraphStart = undefined;
  }
}

/**
 * Returns the positions of a paragraph's inline code spans. A span ends at the next run of exactly as many backticks.
 */
function codeSpans(paragraph: string): readonly [from: number, to: number][] {
  const runs = Array.from(paragraph.matchAll(/`+/g), ({ 0: run, index }) => ({ start: index, length: run.length }));
  /**
   * For each run of backticks, the next run of the same length. Built from the end, so that unmatched runs do not each
   * cost a search.
   */
  const closings = new Map<number, (typeof runs)[number]>();
  const nextOf = new Map<number, (typeof runs)[number]>();
  for (const run of runs.toReversed()) {
    const closing = nextOf.get(run.length);
    if (closing) closings.set(run.start, closing);
    nextOf.set(run.length, run);
  }
  const spans: [number, number][] = [];
  let end = 0;
  for (const { start } of runs) {
    const closing = start >= end ? closings.get(start) : undefined;
    if (!closing) continue;
    end = closing.start + closing.length;
    spans.push([start, end]);
  }
  return spans;
}

function fenceOpening(line: string): Fence | undefined {
  const [, run = "", rest = ""] = /^ {0,3}(`{3,}(?!`)|~{3,}(?!~))(.*)$/.exec(line) ?? [];
  const char = run[0];
  return char && !(char === "`" && rest.includes("`")) ? { char, length: run.length } : undefined;
}

function isFenceClose(line: string, { char, length }: Fence): boolean {
  const [, run = ""] = /^ {0,3}(`+|~+)\s*$/.exec(line) ?? [];
  return run.startsWith(char) && run.length >= length;
}
