import { ignored } from "@shared/errors/ignored";
import { requestResult } from "@/lib/storage/database";
import { mergeRoomState } from "../../sync/merge-rooms";
import { ensureBotsLoaded } from "../bots/load-bots";
import { withAcceptedSends } from "../turns/send/accept-once";
import { refreshRoomRuns } from "./relay";
import { findRoom, listRooms, replaceRooms } from "./room-list";
import { activeThread, isNote, type RoomThread, roomSchema } from "./room-records";

/**
 * Copies of the rooms that the user has just written in. The browser writes localStorage to disk some seconds late, so a
 * crash would lose the message although the bots answer it, and in a new thread their answers as well.
 */
const FLUSHED_AFTER_MS = 15_000;

/** The pending removal of each room's copy, by room id. */
const removals = new Map<string, ReturnType<typeof setTimeout>>();

/** Resolves once the room survives a crash. Never rejects. */
export async function saveRoomCopy(roomId: string): Promise<void> {
  const found = findRoom(roomId);
  const withoutNotes = (thread: RoomThread) => ({
    ...thread,
    userMessages: thread.userMessages.filter((row) => !isNote(row)),
  });
  const room = found && { ...found, threads: found.threads.map(withoutNotes) };
  await withAcceptedSends("readwrite", (store) => requestResult(store.put(room, keyOf(roomId)))).catch(
    ignored("without this storage, only a crash could lose the message"),
  );
  clearTimeout(removals.get(roomId));
  removals.set(
    roomId,
    setTimeout(() => void removeRoomCopy(roomId), FLUSHED_AFTER_MS),
  );
}

export async function removeRoomCopy(roomId: string): Promise<void> {
  clearTimeout(removals.get(roomId));
  removals.delete(roomId);
  await withAcceptedSends("readwrite", (store) => requestResult(store.delete(keyOf(roomId)))).catch(
    ignored("a copy that is left changes nothing that is stored"),
  );
}

/** Restores what a crash has removed from localStorage, and shows what the bots have answered meanwhile. */
export async function restoreRoomCopies(): Promise<void> {
  const readCopies = (store: IDBObjectStore) =>
    requestResult(store.getAll(IDBKeyRange.bound(keyOf(""), keyOf("\uffff"))));
  const found = await withAcceptedSends("readonly", readCopies).catch(
    ignored("without this storage there are no copies", []),
  );
  const copies = new Map(found.flatMap((copy) => roomSchema.safeParse(copy).data ?? []).map((copy) => [copy.id, copy]));
  if (copies.size === 0) return;
  const lost = [...copies.values()].filter(({ id }) => !findRoom(id));
  const kept = listRooms().map((room) => {
    const copy = copies.get(room.id);
    return copy ? mergeRoomState(room, copy, Date.now()) : room;
  });
  replaceRooms([...lost, ...kept]);
  for (const id of copies.keys())
    removals.set(
      id,
      setTimeout(() => void removeRoomCopy(id), FLUSHED_AFTER_MS),
    );
  await ensureBotsLoaded().catch(ignored("the page reports that the bots can't be loaded"));
  await refreshRoomRuns([...copies.values()].map((room) => activeThread(room).threadId));
}

function keyOf(roomId: string): string {
  return `room ${roomId}`;
}
