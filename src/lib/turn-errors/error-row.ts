import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { clipHeadline, errorHeadline } from "./error-headline";
import { HINT_SEPARATOR, turnErrorHint } from "./turn-error-text";

/** A failed turn as its card shows it. */
export interface TurnError {
  readonly detail: string;
  readonly headline?: string;
  /** What the person can do next. */
  readonly next?: string;
}

const LEADING_WARNING = /^\s*⚠\uFE0F?\s*/;

/** Words that engines use for a turn that was ended on purpose. */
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

/** Whether the row stands for a turn's failure. Warnings under other ids are ordinary replies. */
export function isErrorRow(message: ChatMessage): boolean {
  return isPlainBotText(message) && (message.id.startsWith("err:") || message.id.endsWith(":error"));
}

export function isStopText(text: string): boolean {
  const words = text.replace(LEADING_WARNING, "").trim();
  return STOP_TEXTS.some((pattern) => pattern.test(words));
}

/** Whether the row tells that the person stopped the turn. */
export function isStoppedRow(message: ChatMessage): boolean {
  return (
    isPlainBotText(message) && isStopText(message.text) && (isErrorRow(message) || LEADING_WARNING.test(message.text))
  );
}

/** Takes an error row apart again into what `turnErrorText` made it of. */
export function parseTurnError(message: ChatMessage): TurnError | undefined {
  if (!isPlainBotText(message) || !isErrorRow(message) || isStoppedRow(message)) return undefined;
  if (!LEADING_WARNING.test(message.text)) return undefined;
  const text = message.text.replace(LEADING_WARNING, "").trim();
  if (!text) return undefined;
  const { detail, next } = splitHint(text);
  return { detail, headline: errorHeadline(detail), next };
}

/** What happened and the way on, in one sentence. */
export function turnErrorSentence({ detail, headline, next }: TurnError): string {
  const told = headline ? headline.charAt(0).toUpperCase() + headline.slice(1) : clipHeadline(detail);
  if (!next) return told;
  // What a headline advises after its first sentence is said better by the hint.
  const what = headline ? told.split(/(?<=[.!?]) (?=\p{Lu})/u)[0] : told;
  return what?.replace(/\.$/, "") + HINT_SEPARATOR + next;
}

/** Whether the provider itself ended the task; no setting of the app changes that. */
export function isProviderSafetyStop(text: string): boolean {
  return SAFETY_STOPS.some((pattern) => pattern.test(text));
}

function isPlainBotText(message: ChatMessage): message is TextMessage {
  return message.role === "bot" && message.kind === "text" && !message.attachments?.length;
}

/** The message may hold the separator itself: only the hint that belongs to what stands before it counts. */
function splitHint(text: string): { readonly detail: string; readonly next?: string } {
  for (let at = text.lastIndexOf(HINT_SEPARATOR); at > 0; at = text.lastIndexOf(HINT_SEPARATOR, at - 1)) {
    const detail = text.slice(0, at);
    const next = text.slice(at + HINT_SEPARATOR.length);
    if (turnErrorHint(detail) === next) return { detail, next };
  }
  return { detail: text };
}
