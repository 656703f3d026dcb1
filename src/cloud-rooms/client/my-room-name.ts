import { readStoredText, writeStoredText } from "@/lib/storage/stored";
import type { StoredKey } from "@/lib/storage/stored-keys";

/** The user's name in rooms, by user id. Others mention it, and only a room's record says what it is. */
const names = new Map<string, string | undefined>();

const keyOf = (userId: string): StoredKey => `orvanebot.cloudRooms.myName.${userId}`;

/** Call it with the user's own label whenever a room's record holds one. */
export function rememberMyRoomName(label: string | undefined, userId: string | undefined): void {
  if (!label || !userId || names.get(userId) === label) return;
  names.set(userId, label);
  writeStoredText(keyOf(userId), label);
}

export function myRoomName(userId: string): string | undefined {
  if (!names.has(userId)) names.set(userId, readStoredText(keyOf(userId)));
  return names.get(userId);
}
