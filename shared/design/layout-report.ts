/** Reads the problems out of the text that describes a board's render; undefined if it has no render. */
export function problemsOf(report: string): string[] | undefined {
  const lines = report.split("\n");
  const start = lines.indexOf("PROBLEMS") + 1;
  if (start === 0) return undefined;
  const rest = lines.slice(start);
  const problems = rest.slice(0, rest.indexOf("")).map((line) => line.replace(/^- /, "").trim());
  return problems.filter((problem) => problem !== "" && problem !== "none found");
}
