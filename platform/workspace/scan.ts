import ignore, { type Ignore } from "ignore";
import type { ComputerFiles, FileStatus } from "../computer/computer";
import { ComputerError } from "../computer/computer-error";

const FILE_BYTES_MAX = 1024 * 1024;

/**
 * Limits for a `.gitignore` file, because any command can write one and matching takes exponential time in the number
 * of `**`.
 */
const RULES_MAX = 2000;
const RULE_LENGTH_MAX = 500;
const DOUBLE_STARS_MAX = 3;

/**
 * Matches names that are never scanned: packages, all spellings of Git's own folder, and names that are invalid in a
 * Git tree.
 */
const SKIPPED_NAME = /^node_modules$|^(?:\.git|\.?git~\d)[. ]*(?::|$)|^[. ]+(?::|$)|[\\\p{Cf}]/iu;

/** The rules of one `.gitignore`, which apply below `prefix`. */
interface IgnoreFile {
  readonly prefix: string;
  readonly rules: Ignore;
}

/**
 * Finds the regular files of at most 1 MiB below a folder of the workspace; "" stands for the whole workspace. Excludes
 * files that a `.gitignore` inside the folder excludes. The keys are paths relative to the workspace. Links are not
 * followed. `unreadable` collects the folders, with a "/" at the end, whose files are unknown.
 */
export async function scanFiles(
  files: ComputerFiles,
  folder: string,
  unreadable: string[] = [],
): Promise<Map<string, FileStatus>> {
  const found = new Map<string, FileStatus>();
  await visit(folder && `${folder}/`, []);
  return found;

  async function visit(prefix: string, inherited: readonly IgnoreFile[]): Promise<void> {
    /**
     * Skips files that a command has removed during the scan. After any other error, the folder counts as unreadable.
     */
    const handleError = (error: unknown) => {
      if (!(error instanceof ComputerError && error.status === 404)) unreadable.push(prefix);
    };
    const listed = (await files.inspect(`./${prefix}`).catch(handleError)) ?? [];
    const entries = listed.filter(
      ({ name, size, isFolder }) => !SKIPPED_NAME.test(name) && (isFolder || size <= FILE_BYTES_MAX),
    );
    const ignoreFiles = [...inherited];
    if (entries.some(({ name, isFolder }) => name === ".gitignore" && !isFolder)) {
      const text = await files.read(`${prefix}.gitignore`).then(String, handleError);
      // Skip a folder whose `.gitignore` cannot be read. Otherwise, files that it excludes could be committed.
      if (unreadable.includes(prefix)) return;
      ignoreFiles.push({ prefix, rules: ignore({ ignorecase: false }).add(limitRules(text ?? "")) });
    }
    for (const entry of entries) {
      const path = `${prefix}${entry.name}${entry.isFolder ? "/" : ""}`;
      if (isIgnored(path, ignoreFiles)) continue;
      if (entry.isFolder) await visit(path, ignoreFiles);
      else found.set(path, entry);
    }
  }
}

function limitRules(text: string): string[] {
  return text
    .split(/\r?\n/, RULES_MAX)
    .filter((rule) => rule.length <= RULE_LENGTH_MAX && rule.split("**").length - 1 <= DOUBLE_STARS_MAX);
}

/** Whether a path is ignored. The matching rule in the innermost `.gitignore` applies. */
function isIgnored(path: string, ignoreFiles: readonly IgnoreFile[]): boolean {
  for (const { prefix, rules } of ignoreFiles.toReversed()) {
    const { ignored, unignored } = rules.test(path.slice(prefix.length));
    if (ignored || unignored) return ignored;
  }
  return false;
}
