import type { ChatMessage } from "@/lib/records/message";

/** What another bot wrote into a thread, where the person's words stand. */
export interface PeerMessage {
  /** Missing where only the text names the sender. */
  readonly botId?: string;
  readonly name: string;
  readonly delivery: "ask_bot" | "delegate_bot" | "start_thread";
  /** The words without the line that names the sender. */
  readonly body: string;
  readonly unattended?: true;
}

/** The platform's bots begin what they write to each other with this. */
const HEADER =
  /^\[(Message from|Delegated by|Thread opened by) @([^,\]]+), another bot in this Orvane Zoravar workspace[^\]]*\]\s*/;

const DELIVERIES: Readonly<Record<string, PeerMessage["delivery"]>> = {
  "Message from": "ask_bot",
  "Delegated by": "delegate_bot",
  "Thread opened by": "start_thread",
};

/** The message as another bot's; nothing for the person's own words and for replies. */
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

/** Whether the person wrote the message. */
export function isOwnUserMessage(message: ChatMessage): boolean {
  return message.role === "user" && !parsePeerMessage(message);
}
