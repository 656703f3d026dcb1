/** The words of one command, as a shell would take them apart at blanks. */
export type Words = readonly string[];

/** The commands of a line, one after another or piped. */
export function commandsIn(text: string): readonly Words[] {
  return text.split(/&&|\|\||[;|\n]/).map((command) => command.trim().split(/\s+/).filter(Boolean));
}

export function unquoted(word: string): string {
  return word.replace(/^['"`]+|['"`]+$/g, "");
}

export function lastSegment(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}

/** The program that the words run, without its folder. */
export function programOf([first = ""]: Words): string {
  return lastSegment(unquoted(first));
}

/** What a program is given beside its options; `valued` options take the next word with them. */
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

/** The command itself, without what only sets it up, as `env` or `timeout 10`; with `alsoRunners` without `npm run` too. */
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

/** Without the options in front; `valued` ones take the next word with them. */
function withoutOptions([first = "", ...rest]: Words, valued: Words = []): Words {
  if (!first.startsWith("-")) return first ? [first, ...rest] : [];
  return withoutOptions(valued.includes(first) ? rest.slice(1) : rest, valued);
}
