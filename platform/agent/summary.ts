import { characterFrom } from "./character";
import { PHRASES } from "./phrases/languages";
import type { Reply } from "./reply";
import { deriveTitle, readRequest } from "./request";
import type { TurnContext } from "./turn";

const MAX_REQUESTS = 30;

/** Writes a short summary of the conversation, which replaces its history. */
export async function summarize({ conversation, settings }: TurnContext, reply: Reply): Promise<void> {
  const requests = conversation.messages
    .filter(({ info }) => info.role === "user")
    .map((message) => deriveTitle(readRequest(message)))
    .filter(Boolean);
  const tools = conversation.messages.flatMap(({ parts }) => parts).filter(({ type }) => type === "tool");
  const phrases = PHRASES[characterFrom(settings.instructions).language];
  await reply.summarize(phrases.summary(requests.slice(-MAX_REQUESTS), tools.length));
}
