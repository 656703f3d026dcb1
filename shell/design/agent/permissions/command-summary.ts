/** The kinds of a command, from the least to the most able to do harm. */
const KINDS = ["look", "change", "git", "script", "install", "download", "run"] as const;

type Kind = (typeof KINDS)[number];

/** Text that runs code which cannot be read in the command. */
const HIDDEN_CODE = /\$\(|`|\s-(?:en|enc|encodedcommand)\b|\b(?:iex|invoke-expression)\b|\bbase64\b/i;
/** A lone "&" separates too, but not one of a redirection such as "2>&1". */
const SEPARATOR = /&&|\|\||[;|\n\r]|(?<!>)&(?!>)/;
const FILE_NAME = /(?<![\w.-])[\w.-]+\.(?:json|css|md|html|tsx?|jsx?|txt|png|svg)\b/g;

/** The first rule that matches decides. */
const RULES: readonly (readonly [Kind, RegExp])[] = [
  ["install", /\b(?:npm|pnpm|yarn|bun)\s+(?:i|install|add)\b|\bpip\s+install\b/i],
  ["download", /\b(?:curl|wget|invoke-webrequest|iwr)\b/i],
  ["git", /\bgit\s+\w/],
  [
    "change",
    /\b(?:set-content|out-file|add-content|tee|cp|mv|rm|copy-item|move-item|remove-item|new-item|mkdir)\b|[^-]>/i,
  ],
  // Programs that usually only look, with an option that writes or runs something.
  ["change", /^find\b.*\s-(?:delete|exec|execdir|ok|okdir|fprint|fprintf|fprint0|fls)\b/i],
  ["change", /^sed\b.*\s(?:-[a-z]*i|--in-place)|^sort\b.*\s(?:-[a-z]*o|--output)/i],
  [
    "look",
    /^(?:get-content|cat|type|head|tail|less|more|sed|rg|grep|select-string|ls|dir|get-childitem|find|wc|sort|uniq|echo)\b/i,
  ],
  ["script", /^(?:node|python3?|deno|bun|tsx)\s/i],
];

/** Says in a few words what a shell command does. The most harmful part of it decides. */
export function commandSummary(command: string): string {
  if (HIDDEN_CODE.test(command)) return "Run a command";
  const parts = command
    .split(SEPARATOR)
    .map((part) => part.trim())
    .filter((part) => part && !/^cd(?:\s|$)/i.test(part));
  const kinds = parts.map((part) => RULES.find(([, pattern]) => pattern.test(part))?.[0] ?? "run");
  const kind = KINDS.findLast((candidate) => kinds.includes(candidate)) ?? "run";
  const files = parts.filter((_, index) => kinds[index] === kind).flatMap((part) => part.match(FILE_NAME) ?? []);
  return wordsFor(kind, filePhrase([...new Set(files)]));
}

/** "a.md", or "a.md and 2 more"; undefined without a file. */
export function filePhrase([first, ...others]: readonly string[]): string | undefined {
  return others.length > 0 ? `${first} and ${others.length} more` : first;
}

function wordsFor(kind: Kind, files: string | undefined): string {
  switch (kind) {
    case "look":
      return `Look at ${files ?? "files"}`;
    case "change":
      return `Change ${files ?? "files"}`;
    case "git":
      return "Use git";
    case "script":
      return "Run a script";
    case "install":
      return "Install packages";
    case "download":
      return "Download from the web";
    case "run":
      return "Run a command";
  }
}
