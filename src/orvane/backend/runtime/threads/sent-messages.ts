import type { KnownMessage, SentMessage } from "./conversation";
import type { LiveThread } from "./live-threads";
import { moveRowMarks } from "./row-marks";

/** Clocks of the page and of the bot's computer differ by less. */
const CLOCKS_DIFFER_MS = 5 * 60_000;

/** Finds the runtime's copies of what was sent from here. Each sent row goes on in the place of its own copy. */
export function settleSentMessages({ bot, threadId, conversation }: LiveThread): void {
  if (conversation.sent.length === 0) return;
  for (const message of conversation.messages) {
    const sent = findSent(message, conversation.sent);
    if (!sent) continue;
    conversation.settleSent(sent.row.id, message.info.id);
    moveRowMarks(bot, threadId, sent.row.id, conversation.storedId(sent.row.id));
  }
}

/** What the person wrote, without the notes that were put around it. */
export function personalText({ parts }: KnownMessage): string {
  const texts = [...parts.values()].flatMap((part) => (part.type === "text" && !part.synthetic ? part.text : []));
  return texts.join("\n").trim();
}

/** What the message is the copy of. */
function findSent(message: KnownMessage, sent: readonly SentMessage[]): SentMessage | undefined {
  const { info, number, isProvisional, shownNumber } = message;
  if (info.role !== "user" || isProvisional || shownNumber !== undefined) return undefined;
  const text = personalText(message);
  const isNewerThan = ({ row, seen, oldestSeen }: SentMessage) =>
    seen.size > 0 ? number > oldestSeen && !seen.has(number) : info.time.created >= row.at - CLOCKS_DIFFER_MS;
  return sent
    .filter((candidate) => isNewerThan(candidate) && holdsText(text, candidate.row.text.trim()))
    .sort((one, other) => other.row.text.length - one.row.text.length)[0];
}

/** The runtime may have put something around what was sent, or changed its blanks. */
function holdsText(text: string, sent: string): boolean {
  if (!sent) return false;
  return text.includes(sent) || withoutBlanks(text).includes(withoutBlanks(sent));
}

function withoutBlanks(text: string): string {
  return text.replace(/\s+/g, "");
}
