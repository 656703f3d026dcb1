import { stripConfettiMarker } from "@/lib/conversation/confetti";
import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";

const MAX_PREVIEW_LENGTH = 160;
/** Matches an attachment tag anywhere in the text, even one that spans several lines. */
const ATTACHMENT_TAG = /<attached-(image|file)\s+path="[^"]*"(?:\s+name="[^"]*")?\s*\/>/g;

/** Shortens a message to one line for a reply quote. */
export function replyPreviewText(text: string, limit = MAX_PREVIEW_LENGTH): string {
  const line = stripConfettiMarker(text)
    .replace(ATTACHMENT_TAG, (_, kind) => translate(kind === "image" ? "chat.reply.image" : "chat.reply.file"))
    .replace(/\s+/g, " ")
    .trim();
  return line.length <= limit ? line : `${line.slice(0, limit - 1).trimEnd()}…`;
}

export function replyAuthorName(message: ChatMessage, fallback?: string): string {
  if (message.role === "user") {
    return (message.kind === "text" && message.peerAsk?.name) || translate("chat.you");
  }
  return message.from?.name ?? fallback ?? translate("chat.assistant");
}
