import ignore, { type Ignore } from "ignore";
import type { ComputerFiles, FileStatus } from "../computer/computer";

const FILE_BYTES_MAX = 1024 * 1024;

/** Names that are never scanned: packages, Git's own folder in each of its spellings, and what a Git tree can't hold. */
const SKIPPED_NAME = /^node_modules$|^(?:\.git|\.?git~\d)[. ]*(?::|$)|^[. ]+(?::|$)|[\\\p{Cf}]/iu;

/** The rules of one `.gitignore`, which apply below `prefix`. */
interface IgnoreFile {
  readonly prefix: string;
  readonly rules: Ignore;
}

/**
 * Finds the regular files of at most 1 MiB below a folder of the workspace ("" for all of it), without those that a
 * `.gitignore` inside it excludes. The keys are paths relative to the workspace. Links are not followed.
 */
export async function scanFiles(files: ComputerFiles, folder: string): Promise<Map<string, FileStatus>> {
  const found = new Map<string, FileStatus>();
  await visit(folder && `${folder}/`, []);
  return found;

  async function visit(prefix: string, inherited: readonly IgnoreFile[]): Promise<void> {
    // A command may have removed the folder meanwhile, or made it unreadable.
    const listed = await files.inspect(`./${prefix}`).catch(() => []);
    const entries = listed.filter(
      ({ name, size, isFolder }) => !SKIPPED_NAME.test(name) && (isFolder || size <= FILE_BYTES_MAX),
    );
    const ignoreFiles = [...inherited];
    if (entries.some(({ name }) => name === ".gitignore")) {
      const text = await files.read(`${prefix}.gitignore`).then(String, () => "");
      ignoreFiles.push({ prefix, rules: ignore({ ignorecase: false }).add(text) });
    }
    for (const entry of entries) {
      const path = `${prefix}${entry.name}${entry.isFolder ? "/" : ""}`;
      if (isIgnored(path, ignoreFiles)) continue;
      if (entry.isFolder) await visit(path, ignoreFiles);
      else found.set(path, entry);
    }
  }
}

/** The innermost file with a matching rule decides. */
function isIgnored(path: string, ignoreFiles: readonly IgnoreFile[]): boolean {
  for (const { prefix, rules } of ignoreFiles.toReversed()) {
    const { ignored, unignored } = rules.test(path.slice(prefix.length));
    if (ignored || unignored) return ignored;
  }
  return false;
}
