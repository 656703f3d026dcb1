import { characterFrom } from "./character";
import type { Reply } from "./reply";
import { readRequest, titleOf } from "./request";
import type { TurnWork } from "./turn";
import { VOICES } from "./voice";

const REQUESTS_KEPT = 30;

/** Says in short what a conversation was about, so that the long history need not be read any more. */
export async function summarize({ conversation, settings }: TurnWork, reply: Reply): Promise<void> {
  const requests = conversation.messages
    .filter(({ info }) => info.role === "user")
    .map((message) => titleOf(readRequest(message)))
    .filter(Boolean);
  const tools = conversation.messages.flatMap(({ parts }) => parts).filter(({ type }) => type === "tool");
  const voice = VOICES[characterFrom(settings.instructions).language];
  await reply.summarize(voice.summary(requests.slice(-REQUESTS_KEPT), tools.length));
}
