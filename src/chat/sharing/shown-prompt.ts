import { parseWebhookTask } from "@shared/triggers/webhook-prompt";
import { parsePeerMessage } from "@/lib/conversation/peer-message";
import type { TextMessage } from "@/lib/records/message";
import { parseRoomPrompt } from "@/rooms";

interface ShownPrompt {
  /** The name of the colleague or other bot that wrote the message. Undefined for the user and the thread's own bot. */
  readonly author?: string;
  readonly text: string;
  /** Earlier messages of the room that the bot had not received yet. */
  readonly missed?: readonly { readonly sender: string; readonly text: string }[];
}

/**
 * A message as the thread shows it. Use it wherever a message leaves the app: the raw text can contain a webhook's
 * event data, such as a customer's address, and a room's instructions, which the user does not see in the thread.
 */
export function shownPrompt(message: TextMessage): ShownPrompt {
  const peer = parsePeerMessage(message);
  if (peer) return { author: peer.name, text: peer.body };
  const { role, text } = message;
  if (role !== "user") return { text };
  const webhook = parseWebhookTask(text);
  if (webhook) return { author: "Webhook", text: webhook.task };
  const room = parseRoomPrompt(text);
  switch (room?.kind) {
    case "message":
      return { author: room.sender, text: room.text };
    case "turn":
      return { text: room.text, missed: room.missed };
    case "digest":
      return { author: `#${room.room}`, text: "", missed: room.lines };
    case undefined:
      return { text };
  }
}
