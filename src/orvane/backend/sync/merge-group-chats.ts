import { isDeepEqual } from "@shared/values/deep-equal";
import { mergeDeletions } from "./merge-documents";
import type { Times } from "./shared-document";

/** The group chat fields that need merging. For all other fields, the newer copy wins. */
export interface SyncedRoom {
  /** The id of the open thread. */
  readonly threadId: string;
  readonly threads: readonly SyncedRoomThread[];
  readonly deletedThreads?: Times;
}

export interface SyncedRoomThread {
  readonly threadId: string;
  readonly createdAt: number;
  /** The id of the session in which each member works for this thread, by bot id. */
  readonly seats: Readonly<Record<string, string>>;
  readonly userMessages: readonly { readonly id: string; readonly at?: number }[];
  /** By bot id, the time up to which the thread's messages have been relayed to that member. */
  readonly relayedUpTo: Times;
  readonly retiredSeats?: readonly { readonly botId: string; readonly sessionId: string }[];
  /** The ids of removed messages, which the other copy must not restore. */
  readonly withdrawnIds?: readonly string[];
}

/** The maximum number of messages per thread in the synced document. */
const MAX_SYNCED_MESSAGES = 200;

/**
 * Merges two devices' copies of a group chat. Threads added on either side are kept, and at least one thread always
 * remains.
 */
export function mergeRoomState<Room extends SyncedRoom>(
  newer: Room,
  older: Room,
  now: number,
  maxMessages = MAX_SYNCED_MESSAGES,
): Room {
  const deletedThreads = mergeDeletions(newer.deletedThreads ?? {}, older.deletedThreads ?? {}, now);
  const olderThreads = new Map(older.threads.map((thread) => [thread.threadId, thread]));
  const shared = newer.threads.map((thread) => {
    const twin = olderThreads.get(thread.threadId);
    olderThreads.delete(thread.threadId);
    return twin ? mergeRoomThread(thread, twin, maxMessages) : thread;
  });
  const left = [...shared, ...olderThreads.values()]
    .filter(({ threadId }) => !Object.hasOwn(deletedThreads, threadId))
    .toSorted((one, other) => one.createdAt - other.createdAt);
  const threads = left.length > 0 ? left : newer.threads;
  const merged = { ...older, ...newer };
  const isOpenThere = threads.some(({ threadId }) => threadId === merged.threadId);
  return {
    ...merged,
    threads,
    threadId: isOpenThere ? merged.threadId : (threads[0]?.threadId ?? merged.threadId),
    deletedThreads,
  };
}

function mergeRoomThread<Thread extends SyncedRoomThread>(newer: Thread, older: Thread, maxMessages: number): Thread {
  const withdrawnIds = [...new Set([...(older.withdrawnIds ?? []), ...(newer.withdrawnIds ?? [])])];
  const messages = newestById([...older.userMessages, ...newer.userMessages], ({ id }) => id).filter(
    ({ id }) => !withdrawnIds.includes(id),
  );
  const retiredSeats = newestById(
    [...(older.retiredSeats ?? []), ...(newer.retiredSeats ?? [])],
    ({ sessionId }) => sessionId,
  );
  const relayedUpTo: Record<string, number> = { ...older.relayedUpTo };
  for (const [botId, time] of Object.entries(newer.relayedUpTo)) {
    relayedUpTo[botId] = Math.max(relayedUpTo[botId] ?? 0, time);
  }
  return {
    ...older,
    ...newer,
    seats: { ...older.seats, ...newer.seats },
    userMessages: messages.toSorted((one, other) => (one.at ?? 0) - (other.at ?? 0)).slice(-maxMessages),
    relayedUpTo,
    retiredSeats,
    withdrawnIds: withdrawnIds.length > 0 ? withdrawnIds : undefined,
  };
}

/**
 * Like `mergeRoomState`, but a field that only the older copy has changed since `base`, their common ancestor, keeps
 * that change. Otherwise a new message on one device would undo a new name from another.
 */
export function mergeEditedRoom<
  Thread extends SyncedRoomThread,
  Room extends SyncedRoom & { threads: Thread[]; memberIds: readonly string[] },
>(newer: Room, older: Room, base: Room | undefined, now: number, maxMessages?: number): Room {
  if (!base) return mergeRoomState(newer, older, now, maxMessages);
  const threads = newer.threads.map((thread) => {
    const isSame = ({ threadId }: Thread) => threadId === thread.threadId;
    const [other, old] = [older.threads.find(isSame), base.threads.find(isSame)];
    return other && old ? withOlderEdits(other, thread, old) : thread;
  });
  const memberIds = mergeMembers(newer.memberIds, older.memberIds, base.memberIds);
  return mergeRoomState({ ...withOlderEdits(older, newer, base), threads, memberIds }, older, now, maxMessages);
}

/** Applies both copies' additions and removals. If nobody would remain, the newer copy wins: a group needs a member. */
function mergeMembers(newer: readonly string[], older: readonly string[], base: readonly string[]): readonly string[] {
  const kept = newer.filter((id) => older.includes(id) || !base.includes(id));
  const added = older.filter((id) => !newer.includes(id) && !base.includes(id));
  const merged = [...kept, ...added];
  return merged.length > 0 ? merged : newer;
}

/**
 * Returns the newer copy with the fields that only the older one has edited. A field that the newer copy has removed is
 * undefined in the result, which also removes it when spread over the older copy.
 */
function withOlderEdits<Copy extends object>(older: Copy, newer: Copy, base: Copy): Copy {
  const names = new Set([...Object.keys(older), ...Object.keys(base)]);
  const fields = [...names].map((name) => {
    const value = Reflect.get(newer, name);
    return [name, isDeepEqual(value, Reflect.get(base, name)) ? Reflect.get(older, name) : value];
  });
  return { ...newer, ...Object.fromEntries(fields) };
}

/** Removes items with duplicate ids; the last one wins. */
function newestById<Item>(items: readonly Item[], idOf: (item: Item) => string): readonly Item[] {
  return [...new Map(items.map((item) => [idOf(item), item])).values()];
}
