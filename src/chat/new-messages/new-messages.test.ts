// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { fakeText } from "@/store/fake-records";
import { dividerTarget } from "./divider-target";
import { readLastSeen, saveLastSeen } from "./last-seen";

beforeEach(() => localStorage.clear());

const talk = [
  fakeText("1", { at: 1 }),
  fakeText("2", { at: 2, role: "user" }),
  fakeText("3", { at: 3 }),
  fakeText("4", { at: 4 }),
  fakeText("5", { at: 5 }),
];

test.each([
  { mark: { id: "3", at: 3 }, first: "4" },
  { mark: { id: "1", at: 1 }, first: "3" }, // the user's own message counts as read
  { mark: { id: "gone", at: 4 }, first: "5" },
  { mark: { id: "5", at: 5 }, first: undefined },
  { mark: undefined, first: undefined },
])("after $mark, the first new message is $first", ({ mark, first }) => {
  expect(dividerTarget(talk, mark, 10)).toBe(first);
});

test("what arrives while the thread is open is not marked as new", () => {
  expect(dividerTarget(talk, { id: "3", at: 3 }, 3)).toBeUndefined();
});

test("a mark only moves forward, and the least recently saved marks are evicted", () => {
  saveLastSeen("t", { id: "b", at: 2 });
  saveLastSeen("t", { id: "a", at: 1 });
  expect(readLastSeen("t")).toMatchObject({ id: "b", at: 2 });
  for (let thread = 0; thread < 401; thread++) saveLastSeen(`t${thread}`, { id: "a", at: 1 });
  const stored: object = JSON.parse(localStorage.getItem("orvanebot.last-seen.v1") ?? "{}");
  expect(Object.keys(stored)).toHaveLength(400);
  expect(readLastSeen("t400")).toBeDefined();
  localStorage.setItem("orvanebot.last-seen.v1", '[{"id":7}]');
  expect(readLastSeen("t400")).toBeUndefined();
});
