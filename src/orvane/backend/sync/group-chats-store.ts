import { areRoomsSaved, consumeRoomsLossFlag } from "../runtime/group-chats/group-chat-list";
import { roomSchema } from "../runtime/group-chats/group-chat-records";
import { applySyncedRooms, readSyncedRooms } from "../runtime/group-chats/synced-group-chats";
import { applyToTeams } from "../runtime/teams/teams";
import { mergeEditedRoom } from "./merge-group-chats";
import type { SyncedStore } from "./synced-store";

/** Syncs the group chats. Each is one entry, keyed by its id. */
export const groupChatsStore: SyncedStore = {
  key: "rooms",
  collection: "rooms",
  read: readSyncedRooms,
  takeLoss: consumeRoomsLossFlag,
  isSaved: areRoomsSaved,
  apply: (merged) => applyToTeams(() => applySyncedRooms(merged)),
  knows: (_, value) => roomSchema.safeParse(value).success,
  mergeValues(_, { newer, older, base }) {
    const [one, other] = [roomSchema.safeParse(newer).data, roomSchema.safeParse(older).data];
    if (!one || !other) return one ?? other ?? newer;
    return mergeEditedRoom(one, other, roomSchema.safeParse(base).data, Date.now());
  },
};
