/** The kinds of shell commands, ordered from the least to the most harmful. */
const COMMAND_RISK = ["look", "change", "git", "script", "install", "download", "run"] as const;

type Kind = (typeof COMMAND_RISK)[number];

/**
 * Matches a command that runs code which is not visible in its text. An expansion of more than a plain variable can do
 * that too, as in `${x@P}`.
 */
const HIDDEN_CODE =
  /(?:[$<>]|(?:^|\s)=?)\(|\$(?:\[|\{(?!\w+\}))|`|\s-(?:en|enc|encodedcommand)\b|\b(?:iex|invoke-expression)\b|\bbase64\b/i;
/** Separators between commands. A single "&" is one too, unless it belongs to a redirection such as "2>&1". */
const SEPARATOR = /&&|\|\||[;|\n\r]|(?<!>)&(?!>)/;
/** Matches an option that contains quotes or backslashes, such as `'-delete'` or `\-exec`. The shell removes these. */
const QUOTED_OPTION = /(?<=\s)["'\\]*-["'\\-]*\w[\w"'\\-]*/g;
const FILE_NAME = /(?<![\w.-])[\w.-]+\.(?:json|css|md|html|tsx?|jsx?|txt|png|svg)\b/g;

/** The first matching rule determines the kind. */
const RULES: readonly (readonly [Kind, RegExp])[] = [
  ["install", /\b(?:npm|pnpm|yarn|bun)\s+(?:i|install|add)\b|\bpip\s+install\b/i],
  ["download", /\b(?:curl|wget|invoke-webrequest|iwr)\b/i],
  ["git", /\bgit\s+\w/],
  [
    "change",
    /\b(?:set-content|out-file|add-content|tee|cp|mv|rm|copy-item|move-item|remove-item|new-item|mkdir)\b|[^-]>/i,
  ],
  // The rule above ignores "->", which is common in quoted texts. Outside quotes, its ">" redirects the output.
  ["change", /^(?:[^"']|"[^"]*"|'[^']*')*?->/],
  // Programs that usually only read, with an option that writes files or runs commands.
  ["change", /^find\b.*\s-(?:delete|exec|execdir|ok|okdir|fprint|fprintf|fprint0|fls)\b/i],
  ["change", /^sed\b.*\s(?:-[a-z]*i|--in-place)|^sort\b.*\s(?:-[a-z]*o|--o)/i],
  ["change", /^uniq\s(?:.*\s)?[^\s-]\S*\s+[^\s-]/i], // The second file is the output.
  ["run", /^rg\b.*\s--(?:pre|hostname-bin)\b|^sort\b.*\s--co/i],
  // A shell also expands `-{delete,print}` to options.
  ["run", /^(?:find|rg|sort)\b.*\s(?:["'\\]*-[\w"'\\-]*\{|\{\S*-)/i],
  // Only sed scripts that print or delete lines count as reading: others, and those in a later option, can run commands
  // and write files.
  ["look", /^sed\s+(?:-n\s+)?(["']?)[\d,$]+[pdq]\1(?:\s+[^\s-]\S*)*$/i],
  [
    "look",
    // The command name must be complete, unlike in `ls=1 ./run` and `ls-all.sh`.
    /^(?:get-content|cat|type|head|tail|less|more|rg|grep|select-string|ls|dir|get-childitem|find|wc|sort|uniq|echo)(?=[\s<]|$)/i,
  ],
  ["script", /^(?:node|python3?|deno|bun|tsx)\s/i],
];

/** Summarises a shell command in a few words. Its most harmful part determines the summary. */
export function commandSummary(command: string): string {
  if (HIDDEN_CODE.test(command)) return "Run a command";
  const parts = command
    .split(SEPARATOR)
    .map((part) => part.trim())
    .filter((part) => part && !/^cd(?:\s[^>]*)?$/i.test(part));
  const kinds = parts.map(kindOf);
  const kind = COMMAND_RISK.findLast((candidate) => kinds.includes(candidate)) ?? "run";
  const files = parts.filter((_, index) => kinds[index] === kind).flatMap((part) => part.match(FILE_NAME) ?? []);
  return describeKind(kind, filePhrase([...new Set(files)]));
}

/**
 * Checks the command as written and without the quotes and escapes in its options. Returns "look" only if that rule
 * matches both forms; for any other kind, one match is enough.
 */
function kindOf(part: string): Kind {
  const spellings = [part, part.replace(QUOTED_OPTION, (option) => option.replace(/["'\\]/g, ""))];
  const rule = RULES.find(([kind, pattern]) =>
    kind === "look" ? spellings.every((text) => pattern.test(text)) : spellings.some((text) => pattern.test(text)),
  );
  return rule?.[0] ?? "run";
}

/** Returns text such as "a.md" or "a.md and 2 more"; undefined without a file. */
export function filePhrase([first, ...others]: readonly string[]): string | undefined {
  return others.length > 0 ? `${first} and ${others.length} more` : first;
}

function describeKind(kind: Kind, files: string | undefined): string {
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
