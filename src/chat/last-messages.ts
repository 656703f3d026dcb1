import { parsePeerMessage } from "@/lib/conversation/peer-message";
import type { ChatMessage, TextMessage } from "@/lib/records/message";

/** The last text message from the user, ignoring those relayed from other bots. */
export function lastUserMessage(transcript: readonly ChatMessage[]): TextMessage | undefined {
  return transcript.findLast(
    (message): message is TextMessage =>
      message.role === "user" && message.kind === "text" && !parsePeerMessage(message),
  );
}

export function lastBotMessage(transcript: readonly ChatMessage[]): TextMessage | undefined {
  return transcript.findLast((message): message is TextMessage => message.role === "bot" && message.kind === "text");
}
