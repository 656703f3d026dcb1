import { hasLocalTurns } from "./group-chat-activity";
import { listRooms, mergeOtherWindowsChanges, replaceRooms } from "./group-chat-list";
import { isNote, type RoomRecord, type RoomThread, roomSchema, withOpenThreadOf } from "./group-chat-records";
import { isReadHere } from "./publish";

/** The number of messages synced per thread. */
const SYNCED_MESSAGES = 50;

/** Caches the synced version of each group chat. Records are immutable, so an unchanged one keeps its version. */
const copies = new WeakMap<RoomRecord, RoomRecord>();

/**
 * Returns the group chats, by id, in the version that is synced to other devices. Undefined during a turn that this
 * page runs, because the group chats then change constantly.
 */
export function readSyncedRooms(): Readonly<Record<string, RoomRecord>> | undefined {
  mergeOtherWindowsChanges();
  if (hasLocalTurns()) return undefined;
  return Object.fromEntries(listRooms().map((room) => [room.id, syncedCopy(room)]));
}

function syncedCopy(room: RoomRecord): RoomRecord {
  const copy = copies.get(room) ?? {
    ...room,
    // Each window can have another thread open, so all of them sync the newest one. A device that is new to the group
    // chat opens that thread.
    threadId: newestThreadId(room),
    threads: room.threads.map((thread) => ({ ...thread, userMessages: syncedMessages(thread) })),
  };
  copies.set(room, copy);
  return copy;
}

/**
 * The newest messages, without notes. A reload removes notes, so syncing them would make the group chat look changed. A
 * changed group chat is restored even if another device has deleted it.
 */
function syncedMessages({ userMessages }: RoomThread): RoomThread["userMessages"] {
  return userMessages.filter((message) => !isNote(message)).slice(-SYNCED_MESSAGES);
}

function newestThreadId({ threadId, threads }: RoomRecord): string {
  return threads.toSorted((one, other) => other.createdAt - one.createdAt)[0]?.threadId ?? threadId;
}

/**
 * Replaces the group chats with the merged ones, oldest first. Messages that exist only on this device are kept, and
 * the open threads stay open.
 */
export function applySyncedRooms(merged: Readonly<Record<string, unknown>>): void {
  const own = new Map(listRooms().map((room) => [room.id, room]));
  const rooms = Object.values(merged).flatMap((value) => {
    const room = roomSchema.safeParse(value).data;
    return room ? withLocalState(room, own.get(room.id)) : [];
  });
  replaceRooms(rooms.toSorted((one, other) => one.createdAt - other.createdAt));
}

function withLocalState(room: RoomRecord, own: RoomRecord | undefined): RoomRecord {
  const threads = room.threads.map((thread) => {
    const held = own?.threads.find(({ threadId }) => threadId === thread.threadId);
    if (!held) return thread;
    const messages = new Map([...held.userMessages, ...thread.userMessages].map((message) => [message.id, message]));
    for (const id of thread.withdrawnIds ?? []) messages.delete(id);
    return { ...thread, userMessages: [...messages.values()].toSorted((one, other) => one.at - other.at) };
  });
  // Other devices mark a reply as unread even if the user has read it here. Ignore this mark unless the other device
  // has a newer message: the reply to that may be new to this page.
  const isMarkKnown = own && isReadHere(room.id) && newestMessageAt(room) <= newestMessageAt(own);
  return withOpenThreadOf(own, { ...room, threads, ...(isMarkKnown && { unread: false }) });
}

function newestMessageAt({ threads }: RoomRecord): number {
  return Math.max(0, ...threads.flatMap(({ userMessages }) => userMessages.at(-1)?.at ?? []));
}
