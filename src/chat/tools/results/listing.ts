export interface FolderEntry {
  readonly name: string;
  readonly isFolder: boolean;
}

/** The entries of a folder as the listing tool writes them: the folder first, what it holds indented below. */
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
