import { readableText } from "@/lib/conversation/readable-text";
import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";

/** The maximum length of a quote, which is more than fits on its single line. */
const MAX_QUOTED_LENGTH = 500;

/** The beginning of a message's Markdown, with names in place of its attachments. */
export function quotedSource(text: string): string {
  return readableText(text).slice(0, MAX_QUOTED_LENGTH);
}

export function replyAuthorName(message: ChatMessage, fallback?: string): string {
  if (message.role === "user") {
    return (message.kind === "text" && message.peerAsk?.name) || translate("chat.you");
  }
  return message.from?.name ?? fallback ?? translate("chat.assistant");
}
