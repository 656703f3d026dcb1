import { describe, expect, test } from "vitest";
import { advanceReveal, cutAtWordEnd, firstWordLength } from "./typewriter";

describe("a streaming text is cut", () => {
  test.each([
    ["before a word that may be incomplete", "Hello wor", 9, "Hello"],
    ["inside its only word, letter by letter", "Hello", 3, "Hel"],
    ["between characters of a script without spaces", "これは日本語", 3, "これは"],
    ["never before a mark that ends a line", "はい。次", 2, "は"],
    ["never inside a character", "字𠮷𠮷x", 2, "字"],
    ["before a word in another script", "使用npm安装", 4, "使用"],
    ["after a Thai vowel", "กำไร", 1, "ก"],
  ])("%s", (_, text, count, shown) => expect(text.slice(0, cutAtWordEnd(text, count, true))).toBe(shown));
});

test("the last word is shown once the text is complete", () => {
  expect(cutAtWordEnd("Hello world", 11, true)).toBe(5);
  expect(cutAtWordEnd("Hello world", 11, false)).toBe(11);
});

test.each([
  ["  Hello world", 7],
  ["你好", 1],
  ["", 0],
])("the first word of %j is shown at once", (text, length) => expect(firstWordLength(text)).toBe(length));

test("a backlog of 1,000 characters is shown within about half a second after the end", () => {
  let position = 0;
  let frames = 0;
  while (position < 1000) {
    position = advanceReveal(position, 1000, 1000 / 60, false);
    frames += 1;
  }
  expect(frames / 60).toBeLessThan(0.7);
  expect(frames / 60).toBeGreaterThan(0.3);
});
