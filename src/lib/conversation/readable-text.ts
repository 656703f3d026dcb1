import { withoutPromptMarks } from "@/lib/attachments/paste";
import { translate } from "@/lib/language/translate";
import { stripConfettiMarker } from "./confetti";

/** Matches an attachment tag anywhere in the text, even one that spans several lines. */
const ATTACHMENT_TAG = /<attached-(image|file)\s+path="[^"]*"(?:\s+name="[^"]*")?\s*\/>/g;

/** A message's Markdown for places that do not show its attachments: "[image]" or "[file]" replaces each. */
export function readableText(text: string): string {
  return withoutPromptMarks(stripConfettiMarker(text)).replace(ATTACHMENT_TAG, (_, kind) =>
    translate(kind === "image" ? "chat.reply.image" : "chat.reply.file"),
  );
}
