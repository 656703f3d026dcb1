/** Returns a Markdown code block whose fence is longer than any run of backticks in the text. */
export function codeBlock(text: string): string {
  const fence = "`".repeat(Math.max(3, longestBacktickRun(text) + 1));
  return `${fence}\n${text}\n${fence}`;
}

export function longestBacktickRun(text: string): number {
  return (text.match(/`+/g) ?? []).reduce((longest, run) => Math.max(longest, run.length), 0);
}

/** Matches what Markdown reads as emphasis, a formula, HTML or an escape. Underscores within a word are plain text. */
const MARKS = /[*`~$<\\]|(?<![\p{L}\d])_|_(?![\p{L}\d])/u;

/** Returns a file name as the text of a Markdown link: as code if it would change otherwise, like `__init__.py`. */
export function fileNameLabel(name: string): string {
  if (!MARKS.test(name)) return name.replace(/[[\]]/g, "\\$&");
  const fence = "`".repeat(longestBacktickRun(name) + 1);
  return fence + name + fence;
}
