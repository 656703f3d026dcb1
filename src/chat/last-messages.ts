import { parsePeerMessage } from "@/lib/conversation/peer-message";
import type { ChatMessage, TextMessage } from "@/lib/records/message";

/** The last text that the person wrote themselves. */
export function lastQuestion(transcript: readonly ChatMessage[]): TextMessage | undefined {
  return transcript.findLast(
    (message): message is TextMessage =>
      message.role === "user" && message.kind === "text" && !parsePeerMessage(message),
  );
}

/** The last text of the bot. */
export function lastAnswer(transcript: readonly ChatMessage[]): TextMessage | undefined {
  return transcript.findLast((message): message is TextMessage => message.role === "bot" && message.kind === "text");
}
