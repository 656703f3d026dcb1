import type { TextMessage } from "@/lib/records/message";
import type { KnownMessage, SentMessage } from "./conversation";
import type { LiveThread } from "./live-threads";
import { rowId } from "./row-ids";
import { moveRowMarks } from "./row-marks";

/** Clocks of the page and of the bot's computer differ by less. */
const CLOCKS_DIFFER_MS = 5 * 60_000;

/** Finds the runtime's copies of what was sent from here. Each sent row goes on in the place of its own copy. */
export function settleSentMessages({ bot, threadId, conversation }: LiveThread): void {
  for (const sent of conversation.sent) {
    const copy = findCopy(sent, conversation.messages);
    if (!copy) continue;
    conversation.settleSent(sent.row.id, copy.info.id);
    moveRowMarks(bot, threadId, sent.row.id, conversation.storedId(sent.row.id));
  }
}

/** Takes over what an earlier page showed as sent. What has arrived since is known by its copy. */
export function keepUnsent({ bot, threadId, conversation }: LiveThread, rows: readonly TextMessage[]): void {
  const seen = new Set<string>();
  for (const row of rows) {
    const copy = findCopy({ row, seen }, conversation.messages);
    if (copy) moveRowMarks(bot, threadId, row.id, rowId(threadId, copy.number, "text"));
    else conversation.noteSent(row, seen);
  }
}

/** What the person wrote, without the notes that were put around it. */
export function personalText({ parts }: KnownMessage): string {
  const texts = [...parts.values()].flatMap((part) => (part.type === "text" && !part.synthetic ? part.text : []));
  return texts.join("\n").trim();
}

/** The runtime may have put something around the text, or changed its blanks. */
function findCopy({ row, seen }: SentMessage, messages: readonly KnownMessage[]): KnownMessage | undefined {
  const candidates = messages.filter(
    ({ info, isProvisional, shownNumber }) =>
      info.role === "user" &&
      !isProvisional &&
      shownNumber === undefined &&
      !seen.has(info.id) &&
      (seen.size > 0 || info.time.created >= row.at - CLOCKS_DIFFER_MS),
  );
  const sent = withoutBlanks(row.text);
  const texts = candidates.map((message) => withoutBlanks(personalText(message)));
  const exact = texts.indexOf(sent);
  return candidates[exact < 0 ? texts.findIndex((text) => sent !== "" && text.includes(sent)) : exact];
}

function withoutBlanks(text: string): string {
  return text.replace(/\s+/g, "");
}
