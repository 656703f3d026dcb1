import { posix } from "node:path";
import { z } from "zod";
import { absolutePath, shellWord } from "./paths";
import { defineTool } from "./tool";

const MAX_PATHS = 200;

export const NO_FILES_FOUND = "No files found";

const inputs = z.object({ pattern: z.string().min(1), path: z.string().default(".") });

/** Lists the files below a folder that match a pattern. A pattern without a slash matches names at any depth. */
export const glob = defineTool("glob", inputs, async ({ pattern, path }, { computer, signal }) => {
  const folder = absolutePath(path);
  const command = "find . '(' -name .git -o -name node_modules ')' -prune -o -type f -print";
  const { exitCode, output } = await computer.run(`${command} | grep -E -e ${shellWord(globExpression(pattern))}`, {
    folder,
    signal,
  });
  if (exitCode === 1 && !output) return { output: NO_FILES_FOUND };
  if (exitCode !== 0) throw new Error(output.trim() || "The search broke off");
  const files = output.trimEnd().split("\n").sort().slice(0, MAX_PATHS);
  return { output: files.map((file) => posix.join(folder, file)).join("\n") };
});

const WILDCARDS: Readonly<Record<string, string>> = { "**/": "(.*/)?", "**": ".*", "*": "[^/]*", "?": "[^/]" };

/** Converts a glob pattern to an extended regular expression for the paths that `find .` prints. */
function globExpression(pattern: string): string {
  const body = pattern
    .replace(/^\.\//, "")
    .replace(/\*\*\/?|[*?.+^$()|\\]/g, (token) => WILDCARDS[token] ?? `\\${token}`)
    .replace(/\{([^{}]*)\}/g, (_, choices: string) => `(${choices.replaceAll(",", "|")})`);
  return `${pattern.includes("/") ? "^\\./" : "/"}${body}$`;
}
