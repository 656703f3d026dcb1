export interface LineDiff {
  readonly added: number;
  readonly removed: number;
  /** The changed lines, each prefixed with "- " or "+ ". */
  readonly diff: string;
}

const LINES_SHOWN = 40;

/** Lists the removed and added lines, ignoring their position: a moved line is not a change. */
export function lineDiff(before: string, after: string): LineDiff {
  const removed = linesMissingFrom(after, before);
  const added = linesMissingFrom(before, after);
  const lines = [...removed.map((line) => `- ${line}`), ...added.map((line) => `+ ${line}`)];
  const shown = lines.slice(0, LINES_SHOWN);
  if (lines.length > LINES_SHOWN) shown.push(`… ${lines.length - LINES_SHOWN} more`);
  return { added: added.length, removed: removed.length, diff: shown.join("\n") };
}

function linesMissingFrom(other: string, text: string): string[] {
  const known = countLines(other);
  return [...countLines(text)].flatMap(([line, count]) => {
    const missing = Math.max(0, count - (known.get(line) ?? 0));
    return Array<string>(missing).fill(line);
  });
}

function countLines(text: string): Map<string, number> {
  const counts = new Map<string, number>();
  if (text === "") return counts;
  for (const line of text.split("\n")) counts.set(line, (counts.get(line) ?? 0) + 1);
  return counts;
}
