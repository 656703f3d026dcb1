import type { IdeChatEntry } from "@shared/code-remote/records";
import { expect, test } from "vitest";
import { filesOfChat } from "./chat-files";
import { splitAgentReply } from "./split-agent-reply";
import { groupWorkSteps, ideChatItemKey, indexAfterSeen, keepEqualItems } from "./transcript-rows";
import { type IdeWorkStep, toolStepFilePath, toolStepLabel, workStepsSummary } from "./work-steps";

const MEDIA = `ide-media:${"a".repeat(32)}`;

const toolStep = (name: string, summary?: string, status = "done"): IdeWorkStep => ({
  k: "tool",
  name,
  summary,
  status,
});
const reply = (text: string): IdeChatEntry => ({ k: "assistant", text });

test("a reply is split into its text, images and files", () => {
  const text = `Done.\n![chart](${MEDIA})\nSee \`/work/a/notes.md\` and [the data](file:///C:/work/a%20b.csv#L10).`;
  expect(splitAgentReply(text)).toEqual({
    segments: [
      { kind: "text", text: "Done.\n" },
      { kind: "image", src: MEDIA, alt: "chart" },
      { kind: "text", text: "\nSee `/work/a/notes.md` and the data." },
    ],
    files: ["C:/work/a b.csv", "/work/a/notes.md"],
    pages: [],
  });
});

test.each([
  { text: "![x](http://example.com/x.png)", segments: [], files: [] },
  { text: "A ![x](/tmp/x.png) B", segments: [{ kind: "text", text: "A  B" }], files: ["/tmp/x.png"] },
  { text: "[x](/a%20b/50%.md)", segments: [{ kind: "text", text: "x" }], files: ["/a%20b/50%.md"] },
  { text: "[x](/a%20b/c.md)", segments: [{ kind: "text", text: "x" }], files: ["/a b/c.md"] },
  { text: "[x](/a/b (1).md)", segments: [{ kind: "text", text: "x" }], files: ["/a/b (1).md"] },
  { text: "[x](</a/b c.md:42>)", segments: [{ kind: "text", text: "x" }], files: ["/a/b c.md"] },
  { text: "[x](/a/b.ts#L3)", segments: [{ kind: "text", text: "x" }], files: ["/a/b.ts"] },
  { text: "![x](//host/x.png)", segments: [], files: [] },
  { text: "![x](file:///%zz.png)", segments: [], files: [] },
  { text: "[x](https://a.test)", segments: [{ kind: "text", text: "[x](https://a.test)" }], files: [] },
])("images and links that the phone can't show: $text", ({ text, segments, files }) => {
  expect(splitAgentReply(text)).toEqual({ segments, files, pages: [] });
});

test("images and links in code stay part of the code", () => {
  const code = "[![CI](https://a.test/ci.svg)](https://a.test)\n![Logo](logo.png)\n[Guide](/guide.md)";
  const text = `Use \`![a](https://a.test/a.png)\`:\n\n\`\`\`md\n${code}\n\`\`\`\n`;
  expect(splitAgentReply(text)).toEqual({ segments: [{ kind: "text", text }], files: [], pages: [] });
});

test.each(["![](a", "[a](b"])("a long hostile reply of many %j cannot freeze the phone", (text) => {
  const before = process.cpuUsage();
  splitAgentReply(text.repeat(80_000));
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});

test.each([
  { text: "(see http://localhost:3000/app).", pages: ["http://localhost:3000/app"] },
  { text: "http://[::1] HTTP://127.0.0.1:80", pages: ["http://[::1]", "HTTP://127.0.0.1:80"] },
  { text: "http://shop.localhost:81/a, http://shop.localhost:81/a", pages: ["http://shop.localhost:81/a"] },
  { text: "Is it **http://localhost:5173/**?", pages: ["http://localhost:5173/"] },
  { text: "http://localhost.example.com http://localhosts", pages: [] },
])("pages of the computer: $text", ({ text, pages }) => {
  expect(splitAgentReply(text).pages).toEqual(pages);
});

test("a reply names at most 8 files and 4 pages", () => {
  const many = Array.from({ length: 9 }, (_, index) => `\`/a/${index}.txt\` http://localhost:300${index}`);
  const { files, pages } = splitAgentReply(many.join(" "));
  expect([files.length, pages.length]).toEqual([8, 4]);
});

test.each([
  ["havrel-bash", "Ran a command"],
  ["mcp__github__create_issue", "Create issue"],
  ["mcp__tools__oc_web_search", "Searched the web"],
  ["canvas_draw_rect", "Drew on the Canvas"],
  ["lsp_hover", "Checked the code"],
  ["__", "Used a tool"],
])("the tool %s is labelled %s", (name, label) => {
  expect(toolStepLabel(toolStep(name))).toBe(label);
});

test.each([
  ["edit", "src/a.ts", "src/a.ts"],
  ["orvane_read", " C:\\work\\a.ts ", "C:\\work\\a.ts"],
  ["write", "notes.md", "notes.md"],
  ["read", "all of src/a.ts", undefined],
  ["read", "src", undefined],
  ["bash", "src/a.ts", undefined],
])("the file of the step %s %s", (name, summary, path) => {
  expect(toolStepFilePath(toolStep(name, summary))).toBe(path);
});

test("the summary of a work block counts its steps and failures", () => {
  const done = [toolStep("read"), toolStep("read"), toolStep("bash", "", "failed"), toolStep("bash", "", "error")];
  expect(workStepsSummary(done.slice(0, 1))).toBe("Worked · 1 step");
  expect(workStepsSummary(done)).toBe("Worked · 4 steps · 2 failed");
  expect(workStepsSummary([...done, toolStep("bash", "", "pending")])).toBe("Working…");
});

test("consecutive steps share a row, whose key stays when the transcript grows or loses its start", () => {
  const items = [reply("One"), toolStep("read"), toolStep("edit"), reply("Two"), toolStep("bash")];
  const keys = (shown: readonly IdeChatEntry[]) => groupWorkSteps(shown).map(({ key }) => key);
  expect(groupWorkSteps(items).map(({ kind, start }) => [kind, start])).toEqual([
    ["item", 0],
    ["work", 1],
    ["item", 3],
    ["work", 4],
  ]);
  expect(keys([...items, toolStep("bash")])).toEqual(keys(items));
  expect(keys(items.slice(1))).toEqual(keys(items).slice(1));
  expect(new Set(keys([reply("Same"), reply("Same")])).size).toBe(2);
});

test("what is new begins after the last item that was seen", () => {
  const items = [reply("Same"), reply("Other"), reply("Same"), reply("New")];
  expect(indexAfterSeen(items, ideChatItemKey(reply("Same")))).toBe(3);
  expect(indexAfterSeen(items, ideChatItemKey(reply("New")))).toBe(-1);
  expect(indexAfterSeen(items, ideChatItemKey(reply("Gone")))).toBe(-1);
  expect(indexAfterSeen(items, null)).toBe(-1);
});

test("a new revision keeps the objects of the items that did not change", () => {
  const before = [reply("One"), toolStep("bash", "npm test", "running")];
  const after = keepEqualItems(before, [reply("One"), toolStep("bash", "npm test"), reply("Two")]);
  expect(after[0]).toBe(before[0]);
  expect(after[1]).toEqual(toolStep("bash", "npm test"));
});

test("the files of a chat are listed once, the latest first", () => {
  const items = [toolStep("read", "a.ts"), reply("See `/b.md`"), toolStep("edit", "a.ts"), toolStep("read", "c.ts")];
  expect(filesOfChat(items)).toEqual(["c.ts", "a.ts", "/b.md"]);
});
