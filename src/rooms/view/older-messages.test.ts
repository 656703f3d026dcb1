import type { RoomMessage } from "@shared/rooms/cloud-rooms";
import { expect, test } from "vitest";
import { EMPTY_ROOM_MESSAGES, mergeOlderRoomPage, reconcileOlderRoomPages } from "./older-messages";

/** Creates messages with the numbers from `from` to `to`, both included. */
const messagesBetween = (from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from + 1) }, (_, index) => ({ seq: from + index }) as RoomMessage);
const firstLastAndCount = (messages: readonly RoomMessage[]) => [
  messages[0]?.seq,
  messages.at(-1)?.seq,
  messages.length,
];

test("older messages stay connected to the newest page while it moves on", () => {
  const older = { ...EMPTY_ROOM_MESSAGES, messages: messagesBetween(1, 100), done: true };
  const moved = reconcileOlderRoomPages(older, messagesBetween(101, 300), messagesBetween(151, 350));
  expect(firstLastAndCount(moved.messages)).toEqual([1, 150, 150]);
  expect(reconcileOlderRoomPages(moved, messagesBetween(151, 350), messagesBetween(151, 350))).toBe(moved);
  expect(reconcileOlderRoomPages(moved, messagesBetween(151, 350), messagesBetween(651, 850))).toEqual(
    EMPTY_ROOM_MESSAGES,
  );
});

test("a loaded page goes in front, unless the oldest known message has changed meanwhile", () => {
  const loading = { ...EMPTY_ROOM_MESSAGES, loading: true };
  const first = mergeOlderRoomPage(loading, { page: messagesBetween(201, 400), before: 401, newestFirst: 401 });
  expect([firstLastAndCount(first.messages), first.done, first.loading]).toEqual([[201, 400, 200], false, false]);
  const last = mergeOlderRoomPage(first, { page: messagesBetween(1, 200), before: 201, newestFirst: 401 });
  expect([firstLastAndCount(last.messages), last.done]).toEqual([[1, 400, 400], false]);
  expect(mergeOlderRoomPage(last, { page: [], before: 1, newestFirst: 401 }).done).toBe(true);
  const late = mergeOlderRoomPage(loading, { page: messagesBetween(1, 200), before: 201, newestFirst: 601 });
  expect(late).toEqual(EMPTY_ROOM_MESSAGES);

  const replies = [...messagesBetween(1, 1), ...messagesBetween(202, 400)];
  const thread = mergeOlderRoomPage(loading, { page: replies, before: 401, newestFirst: 401, rootSeq: 1 });
  expect([firstLastAndCount(thread.messages), thread.done]).toEqual([[202, 400, 199], false]);
});
