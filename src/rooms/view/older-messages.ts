import { type RoomMessage, type RoomMessages, roomMessagesSchema } from "@shared/rooms/cloud-rooms";
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { fetchCloudRoomsApi } from "../client/request";

/** The number of messages in a page. */
export const ROOM_MESSAGES_PAGE = 200;

type Page = readonly RoomMessage[];

export interface OlderRoomMessages {
  /** The loaded messages before the newest page, in ascending order. */
  readonly messages: Page;
  /** Whether `messages` includes the room's first message. */
  readonly done: boolean;
  readonly loading: boolean;
  readonly failed: boolean;
}

export const EMPTY_ROOM_MESSAGES: OlderRoomMessages = { messages: [], done: false, loading: false, failed: false };

/**
 * Merges the older messages with the newest page, which shifts with each new message. If that leaves a gap between
 * them, the older messages are dropped.
 */
export function reconcileOlderRoomPages(older: OlderRoomMessages, before: Page, now: Page): OlderRoomMessages {
  const [lastBefore, firstNow] = [before.at(-1), now[0]];
  if (!lastBefore || !firstNow) return older;
  if (firstNow.seq > lastBefore.seq) {
    return older.messages.length === 0 && !older.done ? older : { ...EMPTY_ROOM_MESSAGES, loading: older.loading };
  }
  const known = new Set(older.messages.map(({ seq }) => seq));
  const left = before.filter(({ seq }) => seq < firstNow.seq && !known.has(seq));
  if (left.length === 0) return older;
  return { ...older, messages: [...older.messages, ...left].toSorted((one, other) => one.seq - other.seq) };
}

interface RequestedPage {
  readonly page: Page;
  readonly before: number;
  readonly newestFirst: number;
  /** The thread's first message, which each page of its replies includes. */
  readonly rootSeq?: number | undefined;
}

/**
 * Prepends a page of older messages. Drops it if the oldest loaded message is no longer the one it was requested for.
 */
export function mergeOlderRoomPage(
  older: OlderRoomMessages,
  { page, before, newestFirst, rootSeq }: RequestedPage,
): OlderRoomMessages {
  const loaded = { ...older, loading: false };
  if ((older.messages[0]?.seq ?? newestFirst) !== before) return loaded;
  const earlier = page.filter(({ seq }) => seq < before && seq !== rootSeq);
  return { ...loaded, messages: [...earlier, ...older.messages], done: page.length < ROOM_MESSAGES_PAGE };
}

/**
 * Loads the messages before the newest page, one page at a time: those of the room, or the replies to the message
 * `rootSeq`. Use it for a single room or thread: it keeps its state.
 */
export function useOlderRoomMessages(base: string, newest: RoomMessages | undefined, rootSeq?: number) {
  const [older, setOlder] = useState(EMPTY_ROOM_MESSAGES);
  const [reconciled, setReconciled] = useState(newest);
  if (newest !== reconciled) {
    setReconciled(newest);
    setOlder(reconcileOlderRoomPages(older, withoutRoot(reconciled, rootSeq), withoutRoot(newest, rootSeq)));
  }
  const newestFirst = newest?.messages.find(({ seq }) => seq !== rootSeq)?.seq;
  const messages = useMemo(
    () => older.messages.filter(({ seq }) => newestFirst !== undefined && seq < newestFirst),
    [older.messages, newestFirst],
  );
  const before = messages[0]?.seq ?? newestFirst;
  const latest = useRef({ before, newestFirst });
  useEffect(() => {
    latest.current = { before, newestFirst };
  }, [before, newestFirst]);

  const load = useCallback(async () => {
    const { before } = latest.current;
    if (before === undefined) return;
    setOlder((known) => ({ ...known, loading: true, failed: false }));
    try {
      const list = rootSeq === undefined ? "top=1" : `thread=${rootSeq}`;
      const path = `${base}/messages?${list}&limit=${ROOM_MESSAGES_PAGE}&before=${before}`;
      const { messages: page } = roomMessagesSchema.parse(await fetchCloudRoomsApi(path));
      setOlder((known) => {
        const { newestFirst = before } = latest.current;
        return mergeOlderRoomPage(known, { page, before, newestFirst, rootSeq });
      });
    } catch {
      setOlder((known) => ({ ...known, loading: false, failed: true }));
    }
  }, [base, rootSeq]);
  return {
    messages,
    hasMore: !older.done && newest?.messages.length === ROOM_MESSAGES_PAGE,
    loading: older.loading,
    failed: older.failed,
    load,
  };
}

function withoutRoot(newest: RoomMessages | undefined, rootSeq: number | undefined): Page {
  return (newest?.messages ?? []).filter(({ seq }) => seq !== rootSeq);
}
