import { parseRoomMessagePrompt } from "@shared/rooms/cloud-room-prompt";
import type { ChatMessage } from "@/lib/records/message";

/**
 * Whether a bot's last reply in its thread answers a cloud room. The user reads it in the room, which has its own
 * unread count and notification settings.
 */
export function isRoomReply(rows: readonly ChatMessage[]): boolean {
  const prompt = rows.findLast((row) => row.role === "user" && row.kind === "text");
  return prompt?.kind === "text" && parseRoomMessagePrompt(prompt.text) !== undefined;
}
