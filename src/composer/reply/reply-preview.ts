import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";

const LONGEST_PREVIEW = 160;
/** Wherever it stands, and over line breaks: the preview is one line. */
const ATTACHMENT_TAG = /<attached-(image|file)\s+path="[^"]*"(?:\s+name="[^"]*")?\s*\/>/g;

/** A message in one line, as it is quoted. */
export function replyPreviewText(text: string, limit = LONGEST_PREVIEW): string {
  const line = text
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
