import { tryParseJson } from "@shared/values/try-parse-json";
import { type MessageKey, translate } from "@/lib/language/translate";

const HEADLINE_LIMIT = 280;
const NESTED_ERRORS_FOLLOWED = 3;

const NETWORK_FAILURE =
  /^(?:TypeError:\s*)?(?:Failed to fetch|NetworkError when attempting to fetch resource\.?|Load failed|fetch failed)$/i;
const TIMED_OUT =
  /^(?:TimeoutError:\s*)?(?:The operation was aborted due to timeout|signal timed out|The operation timed out\.?)$/i;
const BARE_STATUS = /^\d{3}(?:\s[a-z][\w\s'-]*)?$/i;
const JSON_OBJECT = /[{[]\s*"[\w$-]+"\s*:/;
const STACK_FRAME = /\n[^\S\n]*at \S/;
const ERROR_CLASS = /^[A-Z][a-z]+Error: /;
const SYSTEM_CODE =
  /\b(?:ECONNRESET|ECONNREFUSED|ECONNABORTED|ENOTFOUND|EAI_AGAIN|ETIMEDOUT|EPIPE|EACCES|EPERM|ENOENT|EADDRINUSE|EHOSTUNREACH|ENETUNREACH|ERR_[A-Z_]{3,})\b/;
const STATUS_PREFIX =
  /^(?:(?:\w+\s+){0,2}(?:API Error|HTTP|status(?: code)?)[:\s]+\d{3}\b|\d{3}(?:\s[a-z][\w\s'-]*)?:)/i;
const JSON_PARSE_FAILURE = /Unexpected token.{0,200}in JSON|is not valid JSON|Unexpected end of JSON input/s;
/** Matches an HTML page, which a proxy or gateway returns when the service behind it is down. */
const HTML_PAGE = /^<(?:!doctype html|html)\b/i;
const CODE_ALONE = /^[a-z]+(?:_[a-z0-9]+)+$/;

const TECHNICAL_PATTERNS = [
  NETWORK_FAILURE,
  TIMED_OUT,
  BARE_STATUS,
  JSON_OBJECT,
  STACK_FRAME,
  ERROR_CLASS,
  SYSTEM_CODE,
  STATUS_PREFIX,
  JSON_PARSE_FAILURE,
  HTML_PAGE,
  CODE_ALONE,
];

/** One to four capitalised words, like the reason phrase of an HTTP status. */
const REASON_PHRASE = /^[A-Z][a-z]+(?: [A-Z][a-z]+){0,3}\.?$/;
const TWO_WORDS = /\p{L}\s+\p{L}/u;

const ERROR_CLASSES: readonly { readonly pattern: RegExp; readonly key: MessageKey }[] = [
  { pattern: NETWORK_FAILURE, key: "chatView.error.unreachable" },
  { pattern: /\b429\b|rate.?limit|too many requests/i, key: "chatView.error.rateLimited" },
  { pattern: /overloaded|\b(?:529|503)\b|capacity|service unavailable/i, key: "chatView.error.busy" },
  {
    pattern:
      /ECONNRESET|ECONNREFUSED|ECONNABORTED|EPIPE|ENOTFOUND|EAI_AGAIN|EHOSTUNREACH|ENETUNREACH|socket hang up|connection reset|connection refused/i,
    key: "chatView.error.connection",
  },
  { pattern: /timeout|timed out|ETIMEDOUT/i, key: "chatView.error.timeout" },
  { pattern: /\b40[13]\b|unauthori[sz]ed|forbidden/i, key: "chatView.error.access" },
  { pattern: /\b404\b|not found|ENOENT/i, key: "chatView.error.notFound" },
  { pattern: /\b413\b|too large/i, key: "chatView.error.tooLarge" },
  { pattern: /\b5\d\d\b|internal server error|bad gateway/i, key: "chatView.error.server" },
];

/**
 * A plain-language headline for a technical error. Undefined if the text is already readable and can be shown as is.
 */
export function errorHeadline(text: string): string | undefined {
  if (!looksTechnical(text)) return undefined;
  const trimmed = text.trim();
  const withoutCode = trimmed.replace(/ \([A-Z_]+\)$/, "");
  const sentence = [jsonErrorMessage(trimmed), withoutStatusPrefix(trimmed), withoutCode].find(
    (candidate) => candidate !== undefined && isHumanSentence(candidate),
  );
  if (sentence) return clipHeadline(sentence);
  return translate(ERROR_CLASSES.find(({ pattern }) => pattern.test(trimmed))?.key ?? "chatView.error.generic");
}

function looksTechnical(text: string): boolean {
  const trimmed = text.trim();
  return TECHNICAL_PATTERNS.some((pattern) => pattern.test(trimmed));
}

function isHumanSentence(text: string): boolean {
  return TWO_WORDS.test(text) && !REASON_PHRASE.test(text) && !looksTechnical(text);
}

/** Extracts the message from a JSON error that starts anywhere in the text. */
function jsonErrorMessage(text: string, levelsLeft = NESTED_ERRORS_FOLLOWED): string | undefined {
  const start = text.search(/[{[]\s*"/);
  if (start < 0 || levelsLeft < 0) return undefined;
  const json = text.slice(start);
  return messageOf(tryParseJson(json), levelsLeft) ?? quotedMessage(json);
}

export function clipHeadline(text: string): string {
  const line = text.replace(/\s+/g, " ").trim();
  return line.length > HEADLINE_LIMIT ? `${line.slice(0, HEADLINE_LIMIT - 1).trimEnd()}…` : line;
}

function withoutStatusPrefix(text: string): string | undefined {
  const prefix = STATUS_PREFIX.exec(text)?.[0];
  return prefix && text.slice(prefix.length).replace(/^[\s:.-]+/, "");
}

function messageOf(value: unknown, levelsLeft: number): string | undefined {
  if (typeof value !== "object" || value === null) return undefined;
  const { message, error, detail }: { message?: unknown; error?: unknown; detail?: unknown } = value;
  const nested = levelsLeft > 0 ? messageOf(error, levelsLeft - 1) : undefined;
  if (nested) return nested;
  const found = [message, error, detail].find((part) => typeof part === "string" && part.trim() !== "");
  if (typeof found !== "string") return undefined;
  // A service may embed another service's JSON error in its own message.
  return jsonErrorMessage(found, levelsLeft - 1) ?? found.trim();
}

/** Fallback for JSON that is truncated or followed by other text. */
function quotedMessage(json: string): string | undefined {
  const quoted = /"message"\s*:\s*("(?:[^"\\]|\\.)*")/s.exec(json)?.[1];
  if (!quoted) return undefined;
  const message = tryParseJson(quoted) ?? quoted.slice(1, -1);
  return String(message).trim() || undefined;
}
