import type { RoomMessage } from "@shared/rooms/cloud-rooms";
import { sessionDisplayName } from "@shared/rooms/session-label";

export interface RoomSender {
  readonly name: string;
  /** A detail that distinguishes bots with the same name. */
  readonly detail?: string;
}

/**
 * Returns the name and detail to show for a message's sender. `memberLabel` is the name of the sending bot's seat while
 * it is a member.
 */
export function roomSenderDisplay(
  { sender_kind, sender_label }: Pick<RoomMessage, "sender_kind" | "sender_label">,
  botName: string | undefined,
  memberLabel: string | undefined,
): RoomSender {
  if (sender_kind === "member") return { name: sender_label };
  const { name, detail } = sessionDisplayName(sender_label);
  if (memberLabel) return { name: memberLabel, detail: botName && botName !== memberLabel ? botName : detail };
  if (botName) return { name: botName, detail: name === botName ? detail : name };
  return { name, detail };
}

/** The first three senders, in order of appearance. */
export function firstRoomSenders(messages: readonly RoomMessage[]): readonly RoomMessage[] {
  const senders = new Map<string, RoomMessage>();
  for (const message of messages) {
    const key = roomSenderKey(message);
    if (!senders.has(key)) senders.set(key, message);
    if (senders.size === 3) break;
  }
  return [...senders.values()];
}

type Sender = Pick<RoomMessage, "sender_kind" | "sender_session_id" | "sender_user_id" | "sender_label">;

/** Identifies a message's sender within its room. */
export function roomSenderKey({ sender_kind, sender_session_id, sender_user_id, sender_label }: Sender): string {
  return sender_kind === "session" ? `s:${sender_session_id || sender_label}` : `u:${sender_user_id || sender_label}`;
}
