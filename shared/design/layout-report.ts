/** Extracts the problems from the text report on a board's layout; undefined if the board has not been rendered. */
export function problemsOf(report: string): string[] | undefined {
  const lines = report.split("\n");
  const start = lines.indexOf("PROBLEMS") + 1;
  if (start === 0) return undefined;
  const rest = lines.slice(start);
  const problems = rest.slice(0, rest.indexOf("")).map((line) => line.replace(/^- /, "").trim());
  return problems.filter((problem) => problem !== "" && problem !== "none found");
}
