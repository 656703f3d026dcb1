import { expect, test } from "vitest";
import { isDeepEqual } from "./deep-equal";

const date = new Date(0);

test.each<[one: unknown, other: unknown, equal: boolean]>([
  [{ a: [1, { b: null }] }, { a: [1, { b: null }] }, true],
  [{ a: 1, b: undefined }, { a: 1 }, true],
  [{ a: 1 }, { a: 1, b: null }, false],
  [{}, { constructor: 1 }, false],
  [[1], [1, undefined], false],
  [[], {}, false],
  [{ date }, { date }, true],
  [{ date }, { date: new Date(1) }, false],
])("%o and %o: %s", (one, other, equal) => {
  expect(isDeepEqual(one, other)).toBe(equal);
  expect(isDeepEqual(other, one)).toBe(equal);
});
