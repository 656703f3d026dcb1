/**
 * Returns a command's output as a terminal shows it in the end: a progress bar returns to the start of its line for each
 * update, so only its last update is kept.
 */
export function withoutOverwrittenText(output: string): string {
  return output
    .split("\n")
    .map((line) => line.slice(line.lastIndexOf("\r", line.trimEnd().length - 1) + 1))
    .join("\n");
}
