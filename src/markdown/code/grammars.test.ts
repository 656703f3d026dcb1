import { expect, test } from "vitest";
import { loadGrammar } from "./grammars";

test.each(["`", "~"])("a line of many %s cannot freeze the app", async (mark) => {
  const highlight = await loadGrammar("markdown");
  expect(highlight?.("# Title").texts[0]?.colour).toBeDefined();
  const before = process.cpuUsage();
  const lines = `# Title\nx ${mark.repeat(990)}`;
  const { texts = [] } = highlight?.(lines) ?? {};
  expect(texts.map(({ text }) => text).join("")).toBe(lines);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(1000);
});
