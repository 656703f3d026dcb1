/** One shell command, split at whitespace. */
export type Words = readonly string[];

/** Splits a command line at `&&`, `||`, `;`, `|` and newlines. */
export function commandsIn(text: string): readonly Words[] {
  return text.split(/&&|\|\||[;|\n]/).map((command) => command.trim().split(/\s+/).filter(Boolean));
}

export function unquoted(word: string): string {
  return word.replace(/^['"`]+|(?<!['"`])['"`]+$/g, "");
}

export function lastSegment(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}

/** The command's program name, without its directory. */
export function programOf([first = ""]: Words): string {
  return lastSegment(unquoted(first));
}

/** The arguments that are not options, redirections or URLs. Options in `valued` consume the next word. */
export function positionalArguments(words: Words, valued: readonly string[] = []): readonly string[] {
  const found: string[] = [];
  for (let at = 0; at < words.length; at++) {
    const word = unquoted(words[at] ?? "");
    if (valued.includes(word)) at++;
    else if (!/^(?:$|-|\d*[<>]|[a-z][a-z\d+.-]*:\/\/)/i.test(word)) found.push(word);
  }
  return found;
}

const PACKAGE_RUNNERS = ["pnpm", "npm", "yarn", "bun"];
const SCRIPT_RUNNERS = ["node", "npx", "tsx"];
export const RUNNER_WORDS = ["run", "exec", "-s", "--silent", "-r", "--"];

/**
 * Removes prefixes such as `env`, `sudo` and `timeout 10`. With `alsoRunners`, it also removes `npm run` and the like.
 */
export function stripCommandWrappers(words: Words, alsoRunners = false): Words {
  const [first = "", ...rest] = words;
  const strip = (left: Words) => stripCommandWrappers(left, alsoRunners);
  if (/^[a-z_]\w*=/i.test(first)) return strip(rest);
  if (first === "timeout" || first === "cd") return strip(rest.slice(1));
  if (first === "env" || first === "sudo") return strip(withoutOptions(rest, ["-u", "-g", "-C"]));
  if (!alsoRunners) return words;
  if (first === "deno") return strip(rest[0] === "run" ? rest.slice(1) : rest);
  if (SCRIPT_RUNNERS.includes(first)) return strip(withoutOptions(rest));
  if (!PACKAGE_RUNNERS.includes(first)) return words;
  const start = rest.findIndex((word) => !RUNNER_WORDS.includes(word));
  return start < 0 ? [] : strip(rest.slice(start));
}

/** Removes leading options. Options in `valued` consume the next word. */
function withoutOptions([first = "", ...rest]: Words, valued: Words = []): Words {
  if (!first.startsWith("-")) return first ? [first, ...rest] : [];
  return withoutOptions(valued.includes(first) ? rest.slice(1) : rest, valued);
}
