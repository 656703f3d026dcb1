import { expect, test, vi } from "vitest";
import { createHighlightCache } from "./code-colours";

test("if a grammar is too slow for a part of the code, the rest stays plain", () => {
  let now = 0;
  const clock = vi.spyOn(performance, "now").mockImplementation(() => now);
  const slowGrammar = (lines: string) => {
    now += 1500;
    return { texts: [{ text: lines, colour: "red" }], state: undefined };
  };
  const colour = createHighlightCache();
  const code = ["a\n", "b\n", "c\n", "d"];
  const renders = code.map(() => colour(code, slowGrammar));
  clock.mockRestore();
  // The first use of a grammar also compiles it, so it does not count.
  const texts = [{ text: "a", colour: "red" }, { text: "b", colour: "red" }, { text: "c" }, { text: "d" }];
  expect(renders.at(-1)?.flatMap((chunk) => chunk.texts)).toEqual(texts);
  expect(now).toBe(3000);
});
