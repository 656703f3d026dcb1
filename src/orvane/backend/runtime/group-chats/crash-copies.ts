import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { requestResult } from "@/lib/storage/database";
import { readStored, writeStored } from "@/lib/storage/stored";
import type { StoredKey } from "@/lib/storage/stored-keys";
import { mergeRoomState } from "../../sync/merge-group-chats";
import { withAcceptedSends } from "../turns/send/accept-once";
import { findRoom, listRooms, replaceRooms } from "./group-chat-list";
import { isNote, type RoomThread, roomSchema } from "./group-chat-records";

/*
 * Group chats in which the user has written are also copied to IndexedDB. Browsers may flush localStorage to disk
 * minutes late, so a crash would lose the message although the bots answer it; in a new thread, their answers would be
 * lost too.
 */

const sentSchema = z.object({ threadId: z.string(), messageId: z.string() });
export type SentMessage = Readonly<z.infer<typeof sentSchema>>;

const copySchema = z.object({
  at: z.number(),
  room: roomSchema,
  /** The id of the thread that the user last wrote in. */
  threadId: z.string(),
  /** The messages that have not been delivered to the bots yet. */
  sending: z.array(sentSchema),
});
type CrashCopy = z.infer<typeof copySchema>;

/**
 * The localStorage key for the time of each group chat's last copy. It is flushed to disk together with the group
 * chats, so a copy that is not newer than this time is no longer needed.
 */
const TIMES_KEY: StoredKey = "orvanebot.roomCopies.v1";

/** How long a copy is kept. By then, the bots have answered, and localStorage has been flushed with their answers. */
const ANSWERED_WITHIN_MS = 60 * 60_000;

/** Copies the group chat, so that it and the message survive a crash. Never rejects. */
export async function saveCrashCopy(roomId: string, sent: SentMessage): Promise<void> {
  const found = findRoom(roomId);
  if (!found) return;
  const withoutNotes = (thread: RoomThread) => ({
    ...thread,
    userMessages: thread.userMessages.filter((row) => !isNote(row)),
  });
  const room = { ...found, threads: found.threads.map(withoutNotes) };
  const at = Date.now();
  writeCopyTimes({ [roomId]: at });
  await changeCopy(roomId, (copy) => ({
    at,
    room,
    threadId: sent.threadId,
    sending: [...(copy?.sending ?? []), sent],
  })).catch(ignored("without this storage, only a crash could lose the message"));
}

/** Marks a message as delivered. Never rejects. */
export async function markDelivered(roomId: string, messageId: string): Promise<void> {
  const withoutDelivered = ({ sending, ...copy }: CrashCopy) => ({
    ...copy,
    sending: sending.filter((sent) => sent.messageId !== messageId),
  });
  await changeCopy(roomId, (copy) => copy && withoutDelivered(copy)).catch(
    ignored("the accepted send ids also show that the message was delivered"),
  );
}

function changeCopy(roomId: string, change: (copy: CrashCopy | undefined) => CrashCopy | undefined): Promise<void> {
  return withAcceptedSends("readwrite", async (store) => {
    const changed = change(copySchema.safeParse(await requestResult(store.get(keyOf(roomId)))).data);
    if (changed) store.put(changed, keyOf(roomId));
  });
}

export async function removeCrashCopy(roomId: string): Promise<void> {
  await withAcceptedSends("readwrite", (store) => requestResult(store.delete(keyOf(roomId)))).catch(
    ignored("a leftover copy has no effect"),
  );
}

interface Restored {
  /** The messages that were not delivered before the crash. */
  readonly sending: readonly SentMessage[];
  /** The ids of the threads that the user last wrote in. The crash may have removed the bots' answers there. */
  readonly threadIds: readonly string[];
}

/**
 * Restores group chats and messages that a crash has removed from localStorage. Runs only once. Call it after sign-in,
 * because the copies belong to the user.
 */
export function restoreCrashCopies(): Promise<Restored> {
  restoring ??= restoreNewerCopies();
  return restoring;
}

let restoring: Promise<Restored> | undefined;

async function restoreNewerCopies(): Promise<Restored> {
  const readCopies = (store: IDBObjectStore) =>
    requestResult(store.getAll(IDBKeyRange.bound(keyOf(""), keyOf("\uffff"))));
  const stored = await withAcceptedSends("readonly", readCopies).catch(
    ignored("without this storage there are no copies", []),
  );
  const copies = stored.flatMap((copy) => copySchema.safeParse(copy).data ?? []);
  const times = readCopyTimes();
  const isNewerThanStored = ({ room, at }: CrashCopy) => at > (times[room.id] ?? 0);
  const newer = copies.filter(isNewerThanStored);
  if (newer.length > 0) {
    const lost = newer.flatMap(({ room }) => (findRoom(room.id) ? [] : room));
    const kept = listRooms().map((room) => {
      const copy = newer.find((candidate) => candidate.room.id === room.id);
      return copy ? mergeRoomState(room, copy.room, Date.now(), Number.POSITIVE_INFINITY) : room;
    });
    replaceRooms([...lost, ...kept]);
    writeCopyTimes(Object.fromEntries(newer.map(({ room, at }) => [room.id, at])));
  }
  const isNeeded = (copy: CrashCopy) =>
    isNewerThanStored(copy) || copy.sending.length > 0 || Date.now() - copy.at < ANSWERED_WITHIN_MS;
  for (const copy of copies) if (!isNeeded(copy)) void removeCrashCopy(copy.room.id);
  return { sending: copies.flatMap(({ sending }) => sending), threadIds: copies.map(({ threadId }) => threadId) };
}

function readCopyTimes(): Readonly<Record<string, number>> {
  return readStored(TIMES_KEY, z.record(z.string(), z.number()), {});
}

function writeCopyTimes(changed: Readonly<Record<string, number>>): void {
  writeStored(TIMES_KEY, { ...readCopyTimes(), ...changed });
}

function keyOf(roomId: string): string {
  return `room ${roomId}`;
}
