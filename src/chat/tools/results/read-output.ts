/** The lines in the read tool's output, without its <file> tags and line numbers. */
export function readFileLines(output: string): readonly string[] {
  const text = output.replace(/^<file>\n/, "").replace(/\n?<\/file>.*$/s, "");
  return text.split("\n").map((line) => line.replace(/^\s*\d{1,6}\| ?/, ""));
}
