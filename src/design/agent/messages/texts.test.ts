import { expect, test } from "vitest";
import { notificationText } from "../chat/notify-user";
import { extractImageRefs, stepsSummary } from "./texts";

test("images of a reply become cards, and names of image files stay in the text", () => {
  const reply = 'See ![the page](<shots/a b.png> "Home") and `shot.png`, `notes.txt` and ![](shot.png).';
  expect(extractImageRefs(reply)).toEqual({
    text: "See  and `shot.png`, `notes.txt` and .",
    refs: ["shots/a b.png", "shot.png"],
  });
  expect(extractImageRefs([1, 2, 3, 4, 5, 6, 7].map((n) => `![](${n}.png)`).join(" ")).refs).toHaveLength(6);
});

test.each(["![", "![](a", "![](<"])("a long hostile reply of many %j cannot freeze the editor", (text) => {
  const before = process.cpuUsage();
  extractImageRefs(text.repeat(80_000));
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});

test("steps are summed up by the first two that differ", () => {
  const steps = ["Read a.json", "Read  a.json", "Edited b.json"].map((label) => ({ label }));
  expect(stepsSummary(steps)).toBe("Read a.json · edited b.json · 3 steps");
  expect(stepsSummary([{ label: " " }])).toBe("1 step");
});

test.each([
  ["# Done\n\nOk. The **home** page has a [new title](x). More.", "Done Ok. The home page has a new title."],
  ["```ts\ncode\n```", ""],
  ["word ".repeat(60), `${"word ".repeat(27)}word…`],
])("a notification shows the first sentence without markup: %j", (markdown, shown) => {
  expect(notificationText(markdown)).toBe(shown);
});
