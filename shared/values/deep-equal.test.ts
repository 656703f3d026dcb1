import { expect, test } from "vitest";
import { isDeepEqual } from "./deep-equal";

const date = new Date(0);

test.each([
  { one: { a: [1, { b: null }] }, other: { a: [1, { b: null }] }, equal: true },
  { one: { a: 1, b: undefined }, other: { a: 1 }, equal: true },
  { one: { a: 1 }, other: { a: 1, b: null }, equal: false },
  { one: {}, other: { constructor: 1 }, equal: false },
  { one: [1], other: [1, undefined], equal: false },
  { one: [], other: {}, equal: false },
  { one: { date }, other: { date }, equal: true },
  { one: { date }, other: { date: new Date(1) }, equal: false },
])("$one and $other: $equal", ({ one, other, equal }) => {
  expect(isDeepEqual(one, other)).toBe(equal);
  expect(isDeepEqual(other, one)).toBe(equal);
});
