import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { withoutPromptMarks } from "@/lib/attachments/paste";
import { isOwnUserMessage } from "@/lib/conversation/peer-message";
import { quoteMessage } from "@/lib/conversation/quote-message";
import type { ChatMessage } from "@/lib/records/message";

const MAX_MESSAGES = 12;
const BRANCH_PROMPT_LIMIT = 6000;

/** The draft for a branched thread: it quotes the last messages up to and including `messageId`. */
export function branchPrompt(messages: readonly ChatMessage[], messageId: string): string {
  const end = messages.findIndex(({ id }) => id === messageId) + 1 || messages.length;
  const said = messages.slice(0, end).flatMap((message) => {
    const text = message.kind === "text" && withFileNames(message.sourceText ?? message.text);
    if (!text) return [];
    // Escape the closing tag: a message that contains it would otherwise end the quotation.
    return quoteMessage(isOwnUserMessage(message) ? "Me" : "You", text.replace(/<(?=\/?earlier>)/gi, "‹"));
  });
  let recent = said.slice(-MAX_MESSAGES);
  while (recent.length > 1 && recent.join("\n\n").length > BRANCH_PROMPT_LIMIT) recent = recent.slice(1);
  const conversation = recent.join("\n\n");
  return [
    "Let's pick up from this earlier conversation and take it a different way.",
    "",
    "<earlier>",
    conversation.length > BRANCH_PROMPT_LIMIT ? `…${conversation.slice(-BRANCH_PROMPT_LIMIT)}` : conversation,
    "</earlier>",
    "",
    "From here: ",
  ].join("\n");
}

/** Replaces attachment tags with file names, because their paths do not exist on the new thread's computer. */
function withFileNames(text: string): string {
  const { display, images, files } = extractAttachmentTags(text);
  const names = [...images, ...files].map(({ name }) => name).join(", ");
  return [withoutPromptMarks(display), names && `(Attached: ${names})`].filter(Boolean).join("\n");
}
