import { isUtf8 } from "node:buffer";
import { formatPatch, type StructuredPatchHunk, structuredPatch } from "diff";

/** The maximum number of edits in a diff, because computing it takes quadratic time. */
const EDITS_MAX = 2000;

export interface FileVersion {
  readonly mode: string;
  readonly bytes: Buffer;
}

/**
 * Returns the change to one file in the format of `git diff`. An undefined version means that the file was added or
 * deleted.
 */
export function filePatch(path: string, before: FileVersion | undefined, after: FileVersion | undefined): string {
  const isBinary = [before, after].some((file) => file && (file.bytes.includes(0) || !isUtf8(file.bytes)));
  return formatPatch({
    isGit: true,
    isBinary,
    isCreate: !before,
    isDelete: !after,
    oldFileName: before ? `a/${path}` : "/dev/null",
    newFileName: after ? `b/${path}` : "/dev/null",
    oldHeader: undefined,
    newHeader: undefined,
    ...(before?.mode !== after?.mode && { oldMode: before?.mode, newMode: after?.mode }),
    hunks: isBinary ? [] : hunksBetween(String(before?.bytes ?? ""), String(after?.bytes ?? "")),
  });
}

function hunksBetween(before: string, after: string): StructuredPatchHunk[] {
  const patch = structuredPatch("", "", before, after, "", "", { context: 3, maxEditLength: EDITS_MAX });
  if (patch) return patch.hunks;
  const [removed, added] = [prefixLines("-", before), prefixLines("+", after)];
  const lines = [...removed.lines, ...added.lines];
  return [{ oldStart: 1, oldLines: removed.count, newStart: 1, newLines: added.count, lines }];
}

function prefixLines(sign: "+" | "-", text: string): { lines: string[]; count: number } {
  const lines = text.split("\n").map((line) => sign + line);
  if (lines.at(-1) === sign) return { lines: lines.slice(0, -1), count: lines.length - 1 };
  return { lines: [...lines, "\\ No newline at end of file"], count: lines.length };
}
