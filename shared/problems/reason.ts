/** What went wrong, in the words of whatever was thrown. */
export function reasonOf(problem: unknown): string {
  return problem instanceof Error ? problem.message : String(problem);
}
