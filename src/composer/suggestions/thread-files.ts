import { foldFileName } from "@/lib/text/fold-text";

/** A file in one of a thread's folders on this computer. */
export interface ThreadFile {
  readonly path: string;
  /** The path relative to the folder. */
  readonly rel: string;
}

const FILE_SUGGESTION_LIMIT = 30;

/** The files whose path contains the query. Matching file names come first, then shorter paths. */
export function matchingFiles(files: readonly ThreadFile[], query: string): readonly ThreadFile[] {
  const typed = foldFileName(query.trim());
  return files
    .filter(({ rel }) => foldFileName(rel).includes(typed))
    .map((file) => ({ file, rank: fileMatchRank(file.rel, typed) }))
    .sort((a, b) => a.rank - b.rank || a.file.rel.length - b.file.rel.length)
    .slice(0, FILE_SUGGESTION_LIMIT)
    .map(({ file }) => file);
}

/** 0 if the file's name starts with the query, 1 if it contains it, and 2 if only a folder's name does. */
function fileMatchRank(rel: string, query: string): 0 | 1 | 2 {
  const name = foldFileName(rel.replace(/^.*[\\/]/s, ""));
  if (name.startsWith(query)) return 0;
  return name.includes(query) ? 1 : 2;
}
