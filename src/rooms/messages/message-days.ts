import type { RoomMessage } from "@shared/rooms/cloud-rooms";
import { roomSenderKey } from "./room-senders";

/** The longest time between two messages of one sender that are shown as one block. */
const ROOM_CONTINUATION_MS = 300_000;

export interface RoomDay {
  readonly key: string;
  /** Local midnight, in milliseconds. */
  readonly start: number;
  readonly items: readonly RoomDayItem[];
}

interface RoomDayItem {
  readonly message: RoomMessage;
  /** Whether the message continues the block of the previous message. */
  readonly continuation: boolean;
}

/** The local calendar day as YYYY-MM-DD. */
function roomDayKey(time: string | number | Date): string {
  const date = new Date(time);
  const twoDigits = (value: number) => String(value).padStart(2, "0");
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** Groups messages by local day. They must be in ascending order. */
export function groupRoomMessagesByDay(messages: readonly RoomMessage[]): readonly RoomDay[] {
  const days: { key: string; start: number; items: RoomDayItem[] }[] = [];
  for (const message of messages) {
    const key = roomDayKey(message.created_at);
    const last = days.at(-1);
    if (last?.key === key) {
      last.items.push({ message, continuation: continuesBlock(message, last.items.at(-1)?.message) });
    } else {
      const start = new Date(message.created_at).setHours(0, 0, 0, 0);
      days.push({ key, start, items: [{ message, continuation: false }] });
    }
  }
  return days;
}

function continuesBlock(message: RoomMessage, previous: RoomMessage | undefined): boolean {
  if (!previous || roomSenderKey(message) !== roomSenderKey(previous)) return false;
  return Date.parse(message.created_at) - Date.parse(previous.created_at) < ROOM_CONTINUATION_MS;
}
