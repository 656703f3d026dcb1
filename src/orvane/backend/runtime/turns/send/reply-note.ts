import { withoutPromptMarks } from "@/lib/attachments/paste";
import type { LiveThread } from "../../threads/live-threads";

/**
 * The maximum length of the message that a reply quotes. It is large, because the agent may not know that message: it
 * may be from a replaced version, from before a summary, or from another bot in a group chat.
 */
const MAX_QUOTED_LENGTH = 20_000;

/** Builds the prompt note that quotes the message to which the user replies. Undefined if the message is no reply. */
export function replyNote({ bot, threadId, conversation }: LiveThread, rowId: string): string | undefined {
  const replyToId = conversation.sent.find(({ row }) => row.id === rowId)?.row.replyToId;
  const target = bot.messages.get(threadId)?.find(({ id }) => id === replyToId);
  if (target?.kind !== "text") return undefined;
  return `[Orvane app] With this message, the user replies to an earlier one:\n${quoteBeginning(target.text)}`;
}

/** Quotes the beginning of a message as a Markdown block quote. */
export function quoteBeginning(message: string): string {
  const text = withoutPromptMarks(message).trim();
  const quoted = text.length > MAX_QUOTED_LENGTH ? `${text.slice(0, MAX_QUOTED_LENGTH)}…` : text;
  return quoted.replace(/^/gm, "> ");
}
