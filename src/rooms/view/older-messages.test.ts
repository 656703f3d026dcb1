import type { RoomMessage } from "@shared/rooms/cloud-rooms";
import { expect, test } from "vitest";
import { EMPTY_ROOM_MESSAGES, mergeOlderRoomPage, reconcileOlderRoomPages } from "./older-messages";

/** Messages that differ only in their numbers, both ends included. */
const range = (from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from + 1) }, (_, index) => ({ seq: from + index }) as RoomMessage);
const ends = (messages: readonly RoomMessage[]) => [messages[0]?.seq, messages.at(-1)?.seq, messages.length];

test("older messages stay connected to the newest page while it moves on", () => {
  const older = { ...EMPTY_ROOM_MESSAGES, messages: range(1, 100), done: true };
  const moved = reconcileOlderRoomPages(older, range(101, 300), range(151, 350));
  expect(ends(moved.messages)).toEqual([1, 150, 150]);
  expect(reconcileOlderRoomPages(moved, range(151, 350), range(151, 350))).toBe(moved);
  expect(reconcileOlderRoomPages(moved, range(151, 350), range(651, 850))).toEqual(EMPTY_ROOM_MESSAGES);
});

test("a loaded page goes in front, unless the oldest known message has changed meanwhile", () => {
  const loading = { ...EMPTY_ROOM_MESSAGES, loading: true };
  const first = mergeOlderRoomPage(loading, { page: range(201, 400), before: 401, newestFirst: 401 });
  expect([ends(first.messages), first.done, first.loading]).toEqual([[201, 400, 200], false, false]);
  const last = mergeOlderRoomPage(first, { page: range(1, 200), before: 201, newestFirst: 401 });
  expect([ends(last.messages), last.done]).toEqual([[1, 400, 400], false]);
  expect(mergeOlderRoomPage(last, { page: [], before: 1, newestFirst: 401 }).done).toBe(true);
  const late = mergeOlderRoomPage(loading, { page: range(1, 200), before: 201, newestFirst: 601 });
  expect(late).toEqual(EMPTY_ROOM_MESSAGES);
});
