export interface FolderEntry {
  readonly name: string;
  readonly isFolder: boolean;
}

/**
 * Parses the list tool's output: the folder on the first line, its entries indented below. Nested entries are ignored.
 */
export function readListing(output: string): readonly FolderEntry[] {
  const below = output
    .split("\n")
    .slice(1)
    .filter((line) => line.trim());
  const entryIndent = below.reduce((least, line) => Math.min(least, indentOf(line)), Number.POSITIVE_INFINITY);
  return below
    .filter((line) => indentOf(line) === entryIndent)
    .map((line) => {
      const name = line.trim().replace(/^[-*]\s+/, "");
      return { name: name.replace(/\/$/, ""), isFolder: name.endsWith("/") };
    });
}

function indentOf(line: string): number {
  return line.length - line.trimStart().length;
}
