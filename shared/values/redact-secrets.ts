/**
 * Masks secrets in text that the user may share. The text may be the long output of a command, so every pattern must
 * run in linear time. It must therefore have a fixed length, or be unable to match from the middle of characters that
 * it has already scanned.
 *
 * With `keepsCode`, values that look like code are not masked: an identifier after a colon or equals sign and a space,
 * as in `token = readToken()`.
 */
export function redactSecrets(text: string, keepsCode = false): string {
  if (text.length < MIN_LENGTH) return text;
  const source = redactPrivateKeys(text);
  let redacted = "";
  for (let start = 0; start < source.length; ) {
    PART_END.lastIndex = start + MIN_PART_LENGTH;
    const end = PART_END.test(source) ? PART_END.lastIndex : source.length;
    redacted += redactPart(source.slice(start, end), keepsCode);
    start = end;
  }
  return redacted;
}

/**
 * Long texts are masked in parts of at least this length. Each pattern that matches creates a new string, and for a
 * string of a megabyte, allocating the memory takes longer than the search.
 */
const MIN_PART_LENGTH = 32_000;

function redactPart(text: string, keepsCode: boolean): string {
  let redacted = text;
  for (const pattern of SECRET_PATTERNS) redacted = replaceEach(redacted, pattern, mask);
  redacted = replaceEach(redacted, BEARER, (_, before, value = "") => before + mask(value));
  redacted = replaceEach(redacted, ASSIGNMENT, keepsCode ? maskUnlessCode : maskQuoted);
  for (const pattern of [KEY_ASSIGNMENT, OPTION]) redacted = replaceEach(redacted, pattern, maskQuoted);
  return replaceEach(redacted, ADDRESS_PASSWORD, (_, before, password = "") => `${before}${mask(password)}@`);
}

type Replace = (match: string, before: string, ...groups: readonly (string | undefined)[]) => string;

/** The number of string pieces that are joined at a time. */
const BLOCK_SIZE = 512;

/**
 * Like `String.replace`, but in linear time for thousands of matches: the built-in function keeps all matches until the
 * end, which slows down the garbage collector.
 */
function replaceEach(text: string, pattern: RegExp, replace: Replace): string {
  let replaced = "";
  let block: string[] = [];
  let copied = 0;
  for (const { 0: match, 1: before = "", 2: value, 3: plainValue, index } of text.matchAll(pattern)) {
    block.push(text.slice(copied, index), replace(match, before, value, plainValue));
    copied = index + match.length;
    if (block.length < BLOCK_SIZE) continue;
    replaced += block.join("");
    block = [];
  }
  return replaced + block.join("") + text.slice(copied);
}

const MIN_LENGTH = 8;
const MARKER = /^«redacted \d+ chars»$/;

function mask(secret: string): string {
  return MARKER.test(secret) ? secret : `«redacted ${secret.length} chars»`;
}

/**
 * The replacer for patterns with three groups: the text before the value, the value if it is in quotes, and the value
 * if it is not.
 */
function maskQuoted(match: string, before: string, quoted?: string, plain?: string): string {
  if (quoted !== undefined) return `${before}${quoted.charAt(0)}${mask(quoted.slice(1, -1))}${quoted.charAt(0)}`;
  return plain === undefined ? match : before + mask(plain);
}

function maskUnlessCode(match: string, before: string, quoted?: string, plain = ""): string {
  const isCode = /\s$/.test(before) && /^(?:[A-Za-z_.]+|[A-Za-z.]+\.env\.\w+)$/.test(plain);
  return isCode ? match : maskQuoted(match, before, quoted, plain);
}

/** The start of a word. A letter after a backslash belongs to an escape sequence such as `\n`, not to the word. */
const START = String.raw`(?<!(?<!\\)[A-Za-z0-9])`;
const WORD = String.raw`[\w-]`;

/** Tokens that can be recognised by their format alone. */
const SECRET_PATTERNS: readonly RegExp[] = [
  new RegExp(`${START}vy[dg]_${WORD}{43}(?!${WORD})`, "g"), // device and gateway tokens of this product
  new RegExp(`${START}sk-${WORD}{16,}`, "g"), // OpenAI and Anthropic
  /xai-[\w-]{20,}/g,
  /gsk_[A-Za-z0-9]{40,}/g, // Groq
  /hf_[A-Za-z0-9]{30,}/g, // Hugging Face
  /gh[pousr]_[A-Za-z0-9]{20,}/g, // GitHub
  /github_pat_\w{20,}/g,
  /xox[abposr]-[A-Za-z0-9-]{20,}/g, // Slack
  /\bAKIA[A-Z0-9]{16}\b/g, // AWS
  /AIza[\w-]{30,}/g, // Google
  /npm_[A-Za-z0-9]{20,}/g,
  new RegExp(String.raw`(?<!(?<!\\)${WORD})eyJ${WORD}{8,}\.${WORD}{8,}\.${WORD}{8,}\b`, "g"), // JSON web tokens
];

const VALUE = String.raw`[\w.~+/=-]`;
const QUOTED = (minLength: number) => `"[^"\\r\\n]{${minLength},}"|'[^'\\r\\n]{${minLength},}'`;

const BEARER = new RegExp(String.raw`(\bBearer\s+)(${VALUE}{12,})`, "gi");

const SECRET_NAMES =
  "api[_-]?key|secret|token|(?:pg)?password|passwd|authorization|auth[_-]?token|access[_-]?key|private[_-]?key";
const ASSIGNMENT = new RegExp(
  String.raw`(${START}(?:${SECRET_NAMES})s?["']?\s*[=:]\s*)(?:(${QUOTED(8)})|(${VALUE}{8,}))`,
  "gi",
);
/**
 * The pattern starts with a single character and checks the one before by lookbehind, because searching for one
 * character is much faster.
 */
const KEY_ASSIGNMENT = new RegExp(`([_-](?<=[A-Za-z0-9].)keys?=)(?:(${QUOTED(8)})|(${VALUE}{8,}))`, "gi");

/** The value excludes «, the first character of a redaction marker. */
const OPTION = new RegExp(
  String.raw`(--(?:token|password|passwd|api-?key|secret|access-key|auth-token)(?:=|\s+))(?:(${QUOTED(1)})|([^\s"'«-][^\s"']*))`,
  "g",
);

const ADDRESS_PASSWORD = /(:\/\/[^\s:@/?#]*:)([^\s/"'`<>]+)@/g;

/**
 * A line end at which a long text may be split. Excludes line ends after words such as "password:", because the secret
 * may be on the next line.
 */
const PART_END = new RegExp(String.raw`(?<!\s|[=:]|(?:Bearer|${SECRET_NAMES})s?["']?)\r?\n`, "gi");

const KEY_BOUNDARY = /-----(BEGIN|END) [A-Z0-9 ]{0,40}PRIVATE KEY-----/g;

/** Masks the text between the first and the last line of a key in PEM format. */
function redactPrivateKeys(text: string): string {
  let redacted = "";
  let copied = 0;
  let bodyStart: number | undefined;
  for (const { 0: line, 1: boundary, index } of text.matchAll(KEY_BOUNDARY)) {
    if (boundary === "BEGIN") {
      bodyStart ??= index + line.length;
    } else if (bodyStart !== undefined) {
      redacted += `${text.slice(copied, bodyStart)}\n${mask(text.slice(bodyStart, index).trim())}\n`;
      copied = index;
      bodyStart = undefined;
    }
  }
  return redacted + text.slice(copied);
}
