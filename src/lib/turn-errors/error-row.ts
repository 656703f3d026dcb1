import { capitalize } from "@shared/values/capitalize";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { clipHeadline, errorHeadline } from "./error-headline";
import { HINT_SEPARATOR, turnErrorHint } from "./turn-error-text";

/** A failed turn, parsed for its error card. */
export interface TurnError {
  readonly detail: string;
  readonly headline?: string;
  /** A suggestion for what the user can do next. */
  readonly next?: string;
}

const LEADING_WARNING = /^\s*⚠\uFE0F?\s*/;

/** Error texts that engines use for a turn that was cancelled on purpose. */
const STOP_TEXTS = [
  /^stopped\.?$/i,
  /^MessageAbortedError\.?$/,
  /^aborted\.?$/i,
  /^(?:AbortError:\s*)?(?:(?:the|this)\s+)?operation\s+was\s+aborted\.?$/i,
  /^(?:the\s+)?request\s+was\s+aborted\.?$/i,
  /^the\s+user\s+aborted\s+a\s+request\.?$/i,
  /^context\s+canceled\.?$/i,
  /^(?:context\s+canceled\s+)?the\s+request\s+was\s+cancell?ed\s+by\s+the\s+client\.?$/i,
];

const SAFETY_STOPS = [
  /\bblocked by (?:our|the provider['’]s) safety systems\b/i,
  /safety monitoring.{0,100}?(?:paused|ended|blocked)/is,
  /safety_check_failed|safety_policy_violation/i,
];

/**
 * Whether the message reports a failed turn, judged by its id. Other messages with a warning sign are ordinary replies.
 * Ids with "send-error:" come from earlier versions, whose messages the device may still have stored.
 */
export function isErrorRow(message: ChatMessage): boolean {
  return (
    isBotTextWithoutAttachments(message) &&
    (/(?:^|:)(?:err|send-error):/.test(message.id) || message.id.endsWith(":error"))
  );
}

export function isStopText(text: string): boolean {
  const words = text.replace(LEADING_WARNING, "").trim();
  return STOP_TEXTS.some((pattern) => pattern.test(words));
}

/** Whether the message reports that the user stopped the turn. */
export function isStoppedRow(message: ChatMessage): boolean {
  return (
    isBotTextWithoutAttachments(message) &&
    isStopText(message.text) &&
    (isErrorRow(message) || LEADING_WARNING.test(message.text))
  );
}

/** Parses an error message built by `turnErrorText` back into its parts. */
export function parseTurnError(message: ChatMessage): TurnError | undefined {
  if (!isBotTextWithoutAttachments(message) || !isErrorRow(message) || isStoppedRow(message)) return undefined;
  if (!LEADING_WARNING.test(message.text)) return undefined;
  const text = message.text.replace(LEADING_WARNING, "").trim();
  if (!text) return undefined;
  const { detail, next } = splitHint(text);
  return { detail, headline: errorHeadline(detail), next };
}

/** The error and the suggested next step, in one sentence. */
export function turnErrorSentence({ detail, headline, next }: TurnError): string {
  const summary = headline ? capitalize(headline) : clipHeadline(detail);
  if (!next) return summary;
  // Use only the headline's first sentence: the hint replaces its generic advice.
  const what = headline ? summary.split(/(?<=[.!?]) (?=\p{Lu})/u)[0] : summary;
  return what?.replace(/\.$/, "") + HINT_SEPARATOR + next;
}

/** Whether the model provider stopped the task for safety reasons. No app setting can prevent that. */
export function isProviderSafetyStop(text: string): boolean {
  return SAFETY_STOPS.some((pattern) => pattern.test(text));
}

function isBotTextWithoutAttachments(message: ChatMessage): message is TextMessage {
  return message.role === "bot" && message.kind === "text" && !message.attachments?.length;
}

/**
 * Splits an error text into the error and its hint. An error can contain the separator, but a hint cannot, so the text
 * is split at the last separator. The part after it counts as a hint only if it is the known hint for the error.
 */
function splitHint(text: string): { readonly detail: string; readonly next?: string } {
  const at = text.lastIndexOf(HINT_SEPARATOR);
  const detail = text.slice(0, at);
  const next = text.slice(at + HINT_SEPARATOR.length);
  return at > 0 && turnErrorHint(detail) === next ? { detail, next } : { detail: text };
}
