import type { PendingMessage } from "./conversation";
import type { KnownMessage } from "./known-message";
import type { LiveThread } from "./live-threads";
import { numberOfRow, withRowNumber } from "./row-ids";
import { moveRowMarks } from "./row-marks";

/** The largest expected clock skew between this page and the bot's computer. */
const MAX_CLOCK_SKEW_MS = 5 * 60_000;

/** Matches pending user messages with their runtime echoes, so that each message is shown only once. */
export function matchPendingUserMessage({ bot, threadId, conversation }: LiveThread): void {
  if (conversation.sent.length === 0) return;
  for (const message of conversation.messages) {
    const sent = findSent(message, conversation.sent);
    if (!sent) continue;
    if (visibleText(message) !== sent.row.text.trim()) {
      console.info(
        `[orvane live] sent bubble matched the newest runtime user message (${message.info.id}) — text differs from what was typed`,
      );
    }
    const isEchoShown = bot.messages.get(threadId)?.some(({ id }) => numberOfRow(id) === message.number);
    conversation.matchSentWithEcho(sent.row.id, message.info.id, isEchoShown);
    moveRowMarks(bot, threadId, sent.row.id, withRowNumber(sent.row.id, message.number));
  }
}

/** The message's text without the synthetic notes that the client added. */
export function visibleText({ parts }: KnownMessage): string {
  const texts = [...parts.values()].flatMap((part) => (part.type === "text" && !part.synthetic ? part.text : []));
  return texts.join("\n").trim();
}

/** The pending message that this runtime message echoes, if any. */
function findSent(message: KnownMessage, sent: readonly PendingMessage[]): PendingMessage | undefined {
  const { info, number, isProvisional, shownNumber } = message;
  if (info.role !== "user" || isProvisional || shownNumber !== undefined) return undefined;
  const text = visibleText(message);
  const isNewerThan = ({ row, seen, oldestSeen }: PendingMessage) =>
    seen.size > 0 ? number > oldestSeen && !seen.has(number) : info.time.created >= row.at - MAX_CLOCK_SKEW_MS;
  return sent
    .filter((candidate) => isNewerThan(candidate) && containsSentText(text, candidate.row.text.trim()))
    .sort((one, other) => other.row.text.length - one.row.text.length)[0];
}

/**
 * Whether a message contains the sent text. The match ignores whitespace, because the runtime may change it or wrap the
 * text.
 */
function containsSentText(text: string, sent: string): boolean {
  if (!sent) return false;
  return text.includes(sent) || withoutWhitespace(text).includes(withoutWhitespace(sent));
}

function withoutWhitespace(text: string): string {
  return text.replace(/\s+/g, "");
}
