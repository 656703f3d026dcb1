import { consumeRoomsLossFlag } from "../runtime/group-chats/room-list";
import { roomSchema } from "../runtime/group-chats/room-records";
import { applySyncedRooms, readSyncedRooms } from "../runtime/group-chats/synced-rooms";
import { mergeEditedRoom } from "./merge-rooms";
import type { SyncedStore } from "./synced-store";

/** Syncs the rooms. Each room is one entry, keyed by its id. */
export const roomsStore: SyncedStore = {
  key: "rooms",
  collection: "rooms",
  read: readSyncedRooms,
  takeLoss: consumeRoomsLossFlag,
  apply: applySyncedRooms,
  knows: (_, value) => roomSchema.safeParse(value).success,
  mergeValues(_, { newer, older, base }) {
    const [one, other] = [roomSchema.safeParse(newer).data, roomSchema.safeParse(older).data];
    if (!one || !other) return one ?? other ?? newer;
    return mergeEditedRoom(one, other, roomSchema.safeParse(base).data, Date.now());
  },
};
