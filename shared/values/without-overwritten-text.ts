/**
 * Removes text that a carriage return has overwritten, such as the earlier states of a progress bar, from the output of
 * a command.
 */
export function withoutOverwrittenText(output: string): string {
  return output
    .split("\n")
    .map((line) => line.slice(line.lastIndexOf("\r", line.trimEnd().length - 1) + 1))
    .join("\n");
}
