import { expect, test } from "vitest";
import { mergeEditedRoom, mergeRoomState, type SyncedRoomThread } from "./merge-group-chats";

function thread(threadId: string, createdAt: number, fields: Partial<SyncedRoomThread> = {}): SyncedRoomThread {
  return { threadId, createdAt, seats: {}, userMessages: [], relayedUpTo: {}, ...fields };
}

test("additions to a group chat from two devices are merged", () => {
  const messages = (first: number) =>
    Array.from({ length: 150 }, (_, at) => ({ id: `m${first + at}`, at: first + at }));
  const one = thread("a", 2, { seats: { x: "s1" }, relayedUpTo: { x: 9 }, userMessages: messages(100) });
  const other = thread("a", 2, { seats: { x: "s0", y: "s2" }, relayedUpTo: { x: 5, y: 3 }, userMessages: messages(0) });
  const merged = mergeRoomState(
    { name: "New", threadId: "a", threads: [one, thread("c", 3)] },
    { name: "Old", threadId: "b", threads: [thread("b", 1), other] },
    0,
  );
  expect(merged).toMatchObject({ name: "New", threadId: "a", threads: [{ threadId: "b" }, {}, { threadId: "c" }] });
  expect(merged.threads[1]).toMatchObject({ seats: { x: "s1", y: "s2" }, relayedUpTo: { x: 9, y: 3 } });
  expect(merged.threads[1]?.userMessages).toEqual([...messages(50), ...messages(200).slice(0, 50)]);
});

test.each([false, true])("a withdrawn message does not come back (withdrawn by the newer copy: %s)", (isNewer) => {
  const withdrawn = { threadId: "a", threads: [thread("a", 1, { withdrawnIds: ["m"] })] };
  const other = { threadId: "a", threads: [thread("a", 1, { userMessages: [{ id: "m" }, { id: "n" }] })] };
  const merged = isNewer ? mergeRoomState(withdrawn, other, 0) : mergeRoomState(other, withdrawn, 0);
  expect(merged.threads).toMatchObject([{ userMessages: [{ id: "n" }], withdrawnIds: ["m"] }]);
});

test.each([
  { deletedThreads: { a: 1 }, left: ["b"], open: "b" },
  { deletedThreads: { a: 1, b: 1 }, left: ["a"], open: "a" }, // one thread must always remain
])("deleting $deletedThreads leaves the threads $left", ({ deletedThreads, left, open }) => {
  const newer = { threadId: "a", threads: [thread("a", 1)] };
  const older = { threadId: "b", threads: [thread("b", 2)], deletedThreads };
  const merged = mergeRoomState(newer, older, 2);
  expect(merged.threads.map(({ threadId }) => threadId)).toEqual(left);
  expect(merged.threadId).toBe(open);
});

test("a team and a pin that one device has removed do not come back from the other", () => {
  const pinned = { ...thread("a", 1), pinnedMessageId: "m1" };
  const base = { name: "Old", section: "Work", memberIds: ["x"], threadId: "a", threads: [pinned] };
  const newer = { name: "Old", memberIds: ["x"], threadId: "a", threads: [thread("a", 1)] };
  const merged = mergeEditedRoom<typeof pinned, typeof base>(newer as typeof base, { ...base, name: "New" }, base, 0);
  expect(merged).toMatchObject({ name: "New", section: undefined, threads: [{ pinnedMessageId: undefined }] });
});

test.each([
  { newer: ["x", "y", "new"], older: ["x"], merged: ["x", "new"] },
  { newer: ["x"], older: ["x", "y", "new"], merged: ["x", "new"] },
  { newer: ["x"], older: ["y"], merged: ["x"] }, // a group needs a member
])("members changed on both devices: $newer and $older become $merged", ({ newer, older, merged }) => {
  const roomWith = (memberIds: readonly string[]) => ({ memberIds, threadId: "a", threads: [thread("a", 1)] });
  const room = mergeEditedRoom(roomWith(newer), roomWith(older), roomWith(["x", "y"]), 0);
  expect(room.memberIds).toEqual(merged);
});
