import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { requestResult } from "@/lib/storage/database";
import { mergeRoomState } from "../../sync/merge-rooms";
import { withAcceptedSends } from "../turns/send/accept-once";
import { findRoom, listRooms, replaceRooms } from "./room-list";
import { isNote, type RoomThread, roomSchema } from "./room-records";

/**
 * Copies of the rooms that the user has just written in. The browser writes localStorage to disk some seconds late, so a
 * crash would lose the message although the bots answer it, and in a new thread their answers as well.
 */
const FLUSHED_AFTER_MS = 15_000;

/** A message that was being sent when its room was copied. */
const sentSchema = z.object({ threadId: z.string(), messageId: z.string() });
export type SentToRoom = Readonly<z.infer<typeof sentSchema>>;

const copySchema = z.object({ room: roomSchema, sent: sentSchema });

/** The pending removal of each room's copy, by room id. */
const removals = new Map<string, ReturnType<typeof setTimeout>>();

/** Resolves once the room and the message survive a crash. Never rejects. */
export async function saveRoomCopy(roomId: string, sent: SentToRoom): Promise<void> {
  const found = findRoom(roomId);
  if (!found) return;
  const withoutNotes = (thread: RoomThread) => ({
    ...thread,
    userMessages: thread.userMessages.filter((row) => !isNote(row)),
  });
  const copy: z.infer<typeof copySchema> = { room: { ...found, threads: found.threads.map(withoutNotes) }, sent };
  clearTimeout(removals.get(roomId));
  await withAcceptedSends("readwrite", (store) => requestResult(store.put(copy, keyOf(roomId)))).catch(
    ignored("without this storage, only a crash could lose the message"),
  );
}

/** Removes the copy once localStorage is surely on disk. Call it when the message has been handed over. */
export function removeRoomCopyLater(roomId: string): void {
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

/**
 * Restores what a crash has removed from localStorage, once. Returns the messages that were being sent. Call it after the
 * sign-in: the copies belong to the user.
 */
export function restoreRoomCopies(): Promise<readonly SentToRoom[]> {
  restoring ??= restore();
  return restoring;
}

let restoring: Promise<readonly SentToRoom[]> | undefined;

async function restore(): Promise<readonly SentToRoom[]> {
  const readCopies = (store: IDBObjectStore) =>
    requestResult(store.getAll(IDBKeyRange.bound(keyOf(""), keyOf("\uffff"))));
  const stored = await withAcceptedSends("readonly", readCopies).catch(
    ignored("without this storage there are no copies", []),
  );
  const copies = stored.flatMap((copy) => copySchema.safeParse(copy).data ?? []);
  if (copies.length === 0) return [];
  const lost = copies.flatMap(({ room }) => (findRoom(room.id) ? [] : room));
  const kept = listRooms().map((room) => {
    const copy = copies.find((candidate) => candidate.room.id === room.id);
    return copy ? mergeRoomState(room, copy.room, Date.now(), Number.POSITIVE_INFINITY) : room;
  });
  replaceRooms([...lost, ...kept]);
  return copies.map(({ sent }) => sent);
}

function keyOf(roomId: string): string {
  return `room ${roomId}`;
}
