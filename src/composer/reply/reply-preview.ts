import { withoutPasteMarks } from "@/lib/attachments/paste";
import { stripConfettiMarker } from "@/lib/conversation/confetti";
import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";

/** The maximum length of a quote, which is more than fits on its single line. */
const MAX_QUOTED_LENGTH = 500;
/** Matches an attachment tag anywhere in the text, even one that spans several lines. */
const ATTACHMENT_TAG = /<attached-(image|file)\s+path="[^"]*"(?:\s+name="[^"]*")?\s*\/>/g;

/** The beginning of a message's Markdown, with names in place of its attachments. */
export function quotedSource(text: string): string {
  return withoutPasteMarks(stripConfettiMarker(text))
    .replace(ATTACHMENT_TAG, (_, kind) => translate(kind === "image" ? "chat.reply.image" : "chat.reply.file"))
    .slice(0, MAX_QUOTED_LENGTH);
}

export function replyAuthorName(message: ChatMessage, fallback?: string): string {
  if (message.role === "user") {
    return (message.kind === "text" && message.peerAsk?.name) || translate("chat.you");
  }
  return message.from?.name ?? fallback ?? translate("chat.assistant");
}
