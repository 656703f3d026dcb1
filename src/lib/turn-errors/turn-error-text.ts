import { isNativeIos, nativePhonePlatform } from "@/lib/bridge/bridge";

/** The prefix of every error message. */
export const WARNING_SIGN = "⚠";

/** The text of a turn that the user stopped. */
export const STOPPED_TEXT = "Stopped";

/** Separates an error from its hint. */
export const HINT_SEPARATOR = " — ";

/** Matches errors where no model responded. The platform's raw text would not help the user. */
const UPSTREAM_FAILURE_PATTERN = /upstream candidates? failed|all upstream candidates|all upstreams unavailable/i;

interface Hint {
  readonly pattern: RegExp;
  readonly hint: string;
  /** Replaces `hint` in the iOS app, where credits cannot be bought. */
  readonly iosHint?: string;
}

const HINTS: readonly Hint[] = [
  {
    pattern: /\b402\b|insufficient credits|out of credits|credit balance|payment required/i,
    hint: "add credits in Settings → Usage, or pick another model.",
    iosHint: "pick another model, then send again.",
  },
  {
    pattern: /\b401\b|unauthori[sz]ed|invalid api key|session expired|not signed in|token expired/i,
    hint: "sign out and back in (your name or picture at the bottom of the sidebar, or Settings → General on a phone), then send your message again.",
  },
  {
    pattern: /\b429\b|rate limit|too many requests/i,
    hint: "wait a minute and send again, or pick another model in the model picker.",
  },
  {
    pattern: /context length|context window|too many tokens|maximum context|prompt is too long/i,
    hint: "compact this thread (share menu → Compact) or start a new thread.",
  },
  {
    pattern: /needs_auth|not connected|reconnect the app|oauth.{0,200}expired/is,
    hint: "reconnect the app in Connected apps, then ask again.",
  },
  {
    pattern: /econnreset|etimedout|enotfound|network error|failed to fetch|socket hang up|timed out/i,
    hint: "check your connection, then use Kick in the bot's menu to pick the thread back up.",
  },
  {
    pattern: /model.{0,200}(?:not found|unavailable|does not exist)|unknown model/is,
    hint: "pick another model in the model picker.",
  },
];

/** Builds the message text of a failed turn. `context` says where it failed and is only logged. */
export function turnErrorText(error: unknown, context: string): string {
  const message = error instanceof Error ? error.message : String(error ?? "");
  if (UPSTREAM_FAILURE_PATTERN.test(message)) {
    console.error(`[orvane turn error] ${context}: ${message}`);
    const product = nativePhonePlatform() ? "Orvane" : "Orvane Zoravar";
    return `${WARNING_SIGN} ${product} ran into an issue, please try again or message support if this happens again`;
  }
  const hint = turnErrorHint(message);
  return `${WARNING_SIGN} ${message || "The agent hit an error"}${hint ? HINT_SEPARATOR + hint : ""}`;
}

/** Suggests what the user can do about an error. */
export function turnErrorHint(text: string): string | undefined {
  const match = HINTS.find(({ pattern }) => pattern.test(text));
  return (isNativeIos() && match?.iosHint) || match?.hint;
}
