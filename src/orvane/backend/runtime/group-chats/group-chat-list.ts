import { isDeepEqual } from "@shared/values/deep-equal";
import { z } from "zod";
import type { ChatMessage } from "@/lib/records/message";
import { cloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { readStored, readStoredText, writeStoredText } from "@/lib/storage/stored";
import { HttpError } from "../../router/responses";
import { mergeEditedRoom } from "../../sync/merge-group-chats";
import { markRoomSeatSessions } from "../bots/registry";
import {
  isNote,
  type RoomRecord,
  type RoomThread,
  roomSchema,
  seatsOf,
  withAutoTitle,
  withOpenThreadOf,
} from "./group-chat-records";

/**
 * The localStorage key for the user's group chats. Records are immutable, so code that runs across an `await` must look
 * its group chat up again. Other windows write the same key: their changes are merged before each write and on storage
 * events.
 */
export const ROOMS_KEY = "orvanebot.rooms.v1";

/**
 * Maximum total length in characters, about half of localStorage's capacity. Above it, the oldest messages are not
 * stored.
 */
const MAX_STORED_LENGTH = 2_500_000;
/** The number of newest messages per thread that are stored in any case. */
const MIN_STORED_MESSAGES = 200;

/**
 * The time for which this window keeps its own creation or deletion of a group chat, whatever other windows write.
 * Browsers deliver changes of localStorage with a delay, so another window may write its data before it knows of the
 * change.
 */
const OWN_CHANGE_MS = 10_000;
/**
 * The delay before this window stores its own change again, after another window has overwritten it. When another
 * account signs in, many keys change in a row. Only after the last change is it clear whose group chats they contain.
 */
const REWRITE_DELAY_MS = 250;

type Rooms = readonly RoomRecord[];
type ReplacedListener = (before: Rooms) => void;

const storedSchema = z.array(z.unknown());

/** Represents a stored value that is missing or unreadable. */
const NOT_READ: Rooms = [];

/** Whether group chats may be missing from `rooms` because their record was missing or unreadable. */
let isLossy = false;
let rooms: Rooms | undefined;
/** The group chats as this window last read them from or wrote them to storage. */
let stored: { readonly text: string | undefined; readonly rooms: Rooms } = { text: undefined, rooms: [] };
/** Whether the last write to storage succeeded. */
let isSaved = true;
/** When this window created or deleted group chats, by id. */
const ownChanges = new Map<string, number>();

const changeListeners = new Set<() => void>();
const replacedListeners = new Set<ReplacedListener>();

export function listRooms(): Rooms {
  if (!rooms) {
    stored = readRooms();
    const titled = cloudRoomsEnabled() ? stored.rooms : stored.rooms.map(withAutoTitles);
    rooms = stored.rooms;
    registerSeatSessions(rooms);
    if (!isDeepEqual(titled, rooms)) setRooms(titled);
  }
  return rooms;
}

export function findRoom(roomId: string): RoomRecord | undefined {
  return listRooms().find(({ id }) => id === roomId);
}

/** Returns the group chat or throws a 404. */
export function requireRoom(roomId: string): RoomRecord {
  const room = findRoom(roomId);
  if (!room) throw new HttpError("No such room", 404);
  return room;
}

export interface RoomThreadPlace {
  readonly room: RoomRecord;
  readonly thread: RoomThread;
}

export function findRoomThread(threadId: string): RoomThreadPlace | undefined {
  for (const room of listRooms()) {
    const thread = room.threads.find((candidate) => candidate.threadId === threadId);
    if (thread) return { room, thread };
  }
  return undefined;
}

/** Finds the group chat's thread for which a bot currently works in this session. */
export function findRoomSeat(sessionId: string): (RoomThreadPlace & { readonly botId: string }) | undefined {
  for (const room of listRooms()) {
    for (const thread of room.threads) {
      const seat = Object.entries(thread.seats).find(([, id]) => id === sessionId);
      if (seat) return { room, thread, botId: seat[0] };
    }
  }
  return undefined;
}

export function addRoom(room: RoomRecord): void {
  ownChanges.set(room.id, Date.now());
  setRooms([room, ...listRooms()]);
}

export function removeRoom(roomId: string): void {
  ownChanges.set(roomId, Date.now());
  setRooms(listRooms().filter(({ id }) => id !== roomId));
}

/** Changes a group chat and persists it. Returns undefined if it is gone. */
export function changeRoom(roomId: string, changes: Partial<RoomRecord>): RoomRecord | undefined {
  if (!findRoom(roomId)) return undefined;
  setRooms(listRooms().map((room) => (room.id === roomId ? { ...room, ...changes } : room)));
  return findRoom(roomId);
}

/** Changes a group chat's thread and persists it. Returns undefined if the thread is gone. */
export function changeRoomThread(
  threadId: string,
  change: (thread: RoomThread) => Partial<RoomThread>,
): RoomThread | undefined {
  const found = findRoomThread(threadId);
  if (!found) return undefined;
  const changed = { ...found.thread, ...change(found.thread) };
  changeRoom(found.room.id, {
    threads: found.room.threads.map((thread) => (thread.threadId === threadId ? changed : thread)),
  });
  return findRoomThread(threadId)?.thread;
}

/** Replaces all group chats with the result of a sync. The `onRoomsChanged` listeners are not called. */
export function replaceRooms(merged: Rooms): void {
  const before = listRooms();
  rooms = merged;
  writeRooms();
  registerSeatSessions(merged);
  for (const listener of [...replacedListeners]) listener(before);
}

/** Subscribes to changes made in this window. */
export function onRoomsChanged(listener: () => void): () => void {
  changeListeners.add(listener);
  return () => changeListeners.delete(listener);
}

/** Subscribes to changes that another window or device made. */
export function onRoomsReplaced(listener: ReplacedListener): () => void {
  replacedListeners.add(listener);
  return () => replacedListeners.delete(listener);
}

function setRooms(changed: Rooms): void {
  rooms = changed;
  mergeOtherWindowsChanges();
  writeRooms();
  registerSeatSessions(rooms);
  for (const listener of [...changeListeners]) listener();
}

/**
 * Writes the group chats to storage, with fewer messages if it has no room for them. If that fails, they stay in memory
 * until the page reloads.
 */
function writeRooms(): void {
  for (const maxLength of [MAX_STORED_LENGTH, MAX_STORED_LENGTH / 2, 0]) {
    const copy = serializeForStorage(rooms ?? [], maxLength);
    isSaved = writeStoredText(ROOMS_KEY, copy.text);
    if (!isSaved) continue;
    stored = copy;
    return;
  }
}

function serializeForStorage(list: Rooms, maxLength: number) {
  const whole = serializeWithout(list, new Set());
  let excess = whole.text.length - maxLength;
  if (excess <= 0) return whole;
  const old = whole.rooms.flatMap(({ threads }) =>
    threads.flatMap(({ userMessages }) => userMessages.slice(0, -MIN_STORED_MESSAGES)),
  );
  const omitted = new Set<ChatMessage>();
  for (const message of old.toSorted((one, other) => one.at - other.at)) {
    if (excess <= 0) break;
    excess -= JSON.stringify(message).length + 1; // 1 for the comma after the message
    omitted.add(message);
  }
  return omitted.size > 0 ? serializeWithout(list, omitted) : whole;
}

function serializeWithout(list: Rooms, omitted: ReadonlySet<ChatMessage>) {
  const toStoredThread = (thread: RoomThread): RoomThread => ({
    ...thread,
    userMessages: thread.userMessages.filter((row) => !isNote(row) && !omitted.has(row)),
  });
  const copies = list.map((room) => ({ ...room, threads: room.threads.map(toStoredThread) }));
  return { text: JSON.stringify(copies), rooms: copies };
}

function readRooms(): typeof stored {
  const entries = readStored<readonly unknown[] | undefined>(ROOMS_KEY, storedSchema, undefined);
  const readable = entries?.flatMap((entry) => roomSchema.safeParse(entry).data ?? []);
  if (!entries || readable?.length !== entries.length) isLossy = true;
  return { text: readStoredText(ROOMS_KEY), rooms: readable ?? NOT_READ };
}

/** Returns whether group chats were missing or unreadable when they were last loaded, and clears this flag. */
export function consumeRoomsLossFlag(): boolean {
  const wasLossy = isLossy;
  isLossy = false;
  return wasLossy;
}

/** Whether the group chats are in storage. After a failed write, they are only in memory. */
export function areRoomsSaved(): boolean {
  return isSaved;
}

/** Merges group chats that another window has stored since this window last accessed the storage. */
export function mergeOtherWindowsChanges(): void {
  if (!rooms || readStoredText(ROOMS_KEY) === stored.text) return;
  const before = rooms;
  const theirs = readRooms();
  if (theirs.rooms === NOT_READ && theirs.text !== undefined) return; // the next write replaces the unreadable record
  rooms = mergeWithOtherWindow(rooms, theirs.rooms, stored.rooms);
  stored = theirs;
  const hasRoom = (list: Rooms, roomId: string) => list.some(({ id }) => id === roomId);
  const merged = rooms;
  if ([...ownChanges.keys()].some((id) => isOwnChange(id) && hasRoom(merged, id) !== hasRoom(theirs.rooms, id))) {
    setTimeout(() => setRooms(listRooms()), REWRITE_DELAY_MS);
  }
  registerSeatSessions(rooms);
  for (const listener of [...replacedListeners]) listener(before);
}

/** Whether this window has just created or deleted the group chat. */
function isOwnChange(roomId: string): boolean {
  return Date.now() - (ownChanges.get(roomId) ?? 0) < OWN_CHANGE_MS;
}

/** Merges this window's group chats with those that another window stored. `base` is their common ancestor. */
function mergeWithOtherWindow(ours: Rooms, theirs: Rooms, base: Rooms): Rooms {
  const findInList = (list: Rooms, roomId: string) => list.find(({ id }) => id === roomId);
  const added = theirs.filter(({ id }) => !findInList(ours, id) && !findInList(base, id) && !isOwnChange(id));
  const kept = ours.flatMap((room) => {
    const [other, old] = [findInList(theirs, room.id), findInList(base, room.id)];
    if (!other) return old && !isOwnChange(room.id) ? [] : room;
    return withOpenThreadOf(room, mergeEditedRoom(room, other, old, Date.now(), Number.POSITIVE_INFINITY));
  });
  return [...added, ...kept];
}

function withAutoTitles(room: RoomRecord): RoomRecord {
  return { ...room, threads: room.threads.map(withAutoTitle) };
}

function registerSeatSessions(listed: Rooms): void {
  const seats = listed.flatMap(({ threads }) => threads.flatMap(seatsOf));
  markRoomSeatSessions(seats.map(({ sessionId }) => sessionId));
}

globalThis.addEventListener?.("storage", ({ key }) => {
  if (key === null || key === ROOMS_KEY) mergeOtherWindowsChanges();
});
