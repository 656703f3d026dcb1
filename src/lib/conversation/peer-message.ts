import { parseRoomMessagePrompt, promptSenderName } from "@shared/rooms/cloud-room-prompt";
import { translate } from "@/lib/language/translate";
import type { ChatMessage, TextMessage } from "@/lib/records/message";

/** A message with the user role that was written by another bot. */
export interface PeerMessage {
  /** The sender's id; missing if the sender is only known from the header in the text. */
  readonly botId?: string;
  readonly name: string;
  readonly delivery: "ask_bot" | "delegate_bot" | "start_thread";
  /** The message text without the sender header. */
  readonly body: string;
  readonly unattended?: true;
}

/** The header that the platform puts on messages between bots. A bot's name can contain commas and brackets. */
const HEADER =
  /^\[(Message from|Delegated by|Thread opened by) @(.{1,200}?), another bot in this Orvane Zoravar workspace[^\]]*\]\s*/;

const DELIVERIES: Readonly<Record<string, PeerMessage["delivery"]>> = {
  "Message from": "ask_bot",
  "Delegated by": "delegate_bot",
  "Thread opened by": "start_thread",
};

/** Parses a message from another bot. Returns undefined for the user's own messages and for replies. */
export function parsePeerMessage(message: ChatMessage): PeerMessage | undefined {
  if (message.role !== "user" || message.kind !== "text") return undefined;
  const { peerAsk, text } = message;
  const [header = "", opener = "", named = ""] = HEADER.exec(text) ?? [];
  const name = peerAsk?.name ?? named.trim();
  if (!name) return undefined;
  return {
    ...(peerAsk && { botId: peerAsk.botId }),
    name,
    delivery: DELIVERIES[opener] ?? "ask_bot",
    body: text.slice(header.length),
    ...(peerAsk?.unattended && { unattended: true }),
  };
}

/** Whether the user wrote the message, rather than another bot. */
export function isOwnUserMessage(message: ChatMessage): boolean {
  return message.role === "user" && !parsePeerMessage(message);
}

/**
 * A message's text. If another bot or a room has sent it, the sender's name stands in front, without the instructions
 * that only the bot should see.
 */
export function textWithPeerName(message: TextMessage): string {
  const peer = parsePeerMessage(message);
  if (peer) return `${peer.name}: ${peer.body}`;
  const room = message.role === "user" ? parseRoomMessagePrompt(message.text) : undefined;
  return room ? `${promptSenderName(room.sender)}: ${room.text}` : message.text;
}

/** The author's display name. `fallback` names a bot whose messages have no sender name. */
export function messageAuthorName(message: ChatMessage, fallback?: string): string {
  if (message.role === "user") return parsePeerMessage(message)?.name ?? translate("chat.you");
  return message.from?.name ?? fallback ?? translate("chat.assistant");
}
