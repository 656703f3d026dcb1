import type { Computer } from "../computer";
import { parsePath } from "./paths";

/** A file with uncommitted changes in the Git repository in `/workspace`. */
export interface ChangedFile {
  readonly path: string;
  readonly status: "added" | "deleted" | "modified";
}

/**
 * Git without the programs that a repository's own settings and hooks name. The platform runs it by itself whenever a
 * folder is listed, and the repository may come from another person, for example in an archive.
 */
const GIT = "git -c core.fsmonitor=false -c core.hooksPath=/dev/null";

/** Returns an empty list if there is no repository. */
export async function changedFiles(computer: Computer): Promise<ChangedFile[]> {
  const { exitCode, output } = await computer.run(`${GIT} status --porcelain -z --no-renames -uall 2>/dev/null`);
  if (exitCode !== 0) return [];
  return splitNames(output).map((line) => ({ path: line.slice(3), status: statusOf(line.slice(0, 2)) }));
}

/** Returns the names in a folder that Git ignores. */
export async function ignoredNames(computer: Computer, path: string): Promise<ReadonlySet<string>> {
  const parts = parsePath(path);
  const folders = parts.map((_, index) => `/${parts.slice(0, index + 1).join("/")}`);
  const repositories = await Promise.all(folders.map((folder) => computer.files.exists(`${folder}/.git`)));
  if (!repositories.includes(true)) return new Set();
  const command = `${GIT} ls-files --others --ignored --exclude-standard --directory -z 2>/dev/null`;
  const { exitCode, output } = await computer.run(command, { folder: folders.at(-1) });
  return new Set(exitCode === 0 ? splitNames(output).map((name) => name.replace(/\/$/, "")) : []);
}

function splitNames(output: string): string[] {
  return output.split("\0").filter((name) => name !== "");
}

function statusOf(letters: string): ChangedFile["status"] {
  if (/[?A]/.test(letters)) return "added";
  return letters.includes("D") ? "deleted" : "modified";
}
