import type { RoomSummary } from "@shared/rooms/cloud-rooms";
import { z } from "zod";
import { createStoredValue, useStoredValue } from "@/lib/storage/stored-value";

/** The messages of a room for which the user gets notifications. Mentions are the default. */
export type RoomNotifyMode = "mentions" | "off";

/** The settings for rooms that stay on this device. */
export interface RoomPrefs {
  /** The ids of the pinned rooms. */
  readonly pinned: readonly string[];
  readonly notify: Readonly<Record<string, RoomNotifyMode>>;
}

const EMPTY_ROOM_PREFS: RoomPrefs = { pinned: [], notify: {} };

const prefsSchema = z.object({
  pinned: z.array(z.unknown()).catch([]),
  notify: z.record(z.string(), z.unknown()).catch({}),
});

const storedPrefs = createStoredValue("orvanebot.cloudRooms.prefs.v1", parseRoomPrefs, EMPTY_ROOM_PREFS);

export const readRoomPrefs = storedPrefs.read;

export function useRoomPrefs(): RoomPrefs {
  return useStoredValue(storedPrefs);
}

/** Changes the preferences. If `change` returns the same object, nothing is written. */
export function updateRoomPrefs(change: (prefs: RoomPrefs) => RoomPrefs): void {
  const prefs = readRoomPrefs();
  const changed = change(prefs);
  if (changed !== prefs) storedPrefs.set(changed);
}

function parseRoomPrefs(value: unknown): RoomPrefs {
  const { pinned, notify } = prefsSchema.parse(value);
  const isMode = (entry: [string, unknown]): entry is [string, RoomNotifyMode] =>
    entry[1] === "off" || entry[1] === "mentions";
  return {
    pinned: [...new Set(pinned.filter((id): id is string => typeof id === "string" && id !== ""))],
    notify: Object.fromEntries(Object.entries(notify).filter(isMode)),
  };
}

export function isRoomPinned({ pinned }: RoomPrefs, roomId: string): boolean {
  return pinned.includes(roomId);
}

export function toggleRoomPin(prefs: RoomPrefs, roomId: string): RoomPrefs {
  const others = prefs.pinned.filter((id) => id !== roomId);
  return { ...prefs, pinned: isRoomPinned(prefs, roomId) ? others : [...others, roomId] };
}

export function roomNotifyMode({ notify }: RoomPrefs, roomId: string): RoomNotifyMode {
  return notify[roomId] ?? "mentions";
}

export function setRoomNotifyMode(prefs: RoomPrefs, roomId: string, mode: RoomNotifyMode): RoomPrefs {
  const { [roomId]: _, ...others } = prefs.notify;
  return { ...prefs, notify: mode === "off" ? { ...others, [roomId]: mode } : others };
}

/** Whether mentions in the room notify the user on this device. */
export function roomNotifiesMe(prefs: RoomPrefs, room: Pick<RoomSummary, "room_id" | "notify">): boolean {
  return room.notify !== "none" && roomNotifyMode(prefs, room.room_id) !== "off";
}

export function forgetRoomPrefs(prefs: RoomPrefs, roomId: string): RoomPrefs {
  if (!isRoomPinned(prefs, roomId) && !(roomId in prefs.notify)) return prefs;
  const { [roomId]: _, ...notify } = prefs.notify;
  return { pinned: prefs.pinned.filter((id) => id !== roomId), notify };
}

/** Splits the list without changing its order. */
export function splitPinnedRooms<Room extends Pick<RoomSummary, "room_id">>(
  rooms: readonly Room[],
  prefs: RoomPrefs,
): { readonly pinned: readonly Room[]; readonly rest: readonly Room[] } {
  return {
    pinned: rooms.filter(({ room_id }) => isRoomPinned(prefs, room_id)),
    rest: rooms.filter(({ room_id }) => !isRoomPinned(prefs, room_id)),
  };
}
