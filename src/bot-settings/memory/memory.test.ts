import { expect, test } from "vitest";
import { type EditorEvent, EMPTY_EDITOR, editorReducer } from "./editor-state";
import { memoryBudget } from "./memory-budget";
import { memoryTopicFileName } from "./memory-files";

const loadedFile = (path: string, text: string) => ({ path, text, hash: `hash of ${text}`, dirty: false });
const openedEvent = (path: string): EditorEvent => ({ type: "opened", file: loadedFile(path, "stored") });
const typedEvent = (text: string): EditorEvent => ({ type: "typed", text });
const savedEvent = (path: string, text: string): EditorEvent => ({ type: "saved", sent: { path, text }, hash: "new" });
const conflictedEvent = (current: string): EditorEvent => ({
  type: "conflicted",
  path: "a",
  conflict: { current, currentHash: `hash of ${current}` },
});

test.each<{ name: string; events: EditorEvent[]; file: object; drafts?: string[] }>([
  {
    name: "text typed during a save stays unsaved",
    events: [typedEvent("mine, more"), savedEvent("a", "mine")],
    file: { text: "mine, more", hash: "new", dirty: true },
  },
  {
    name: "a late refresh does not replace typed text",
    events: [{ type: "refreshed", file: loadedFile("a", "theirs") }],
    file: { text: "mine", hash: "hash of stored" },
  },
  {
    name: "reloading takes the newest conflict and keeps the draft",
    events: [conflictedEvent("first"), conflictedEvent("second"), { type: "reloaded" }],
    file: loadedFile("a", "second"),
    drafts: ["mine"],
  },
  {
    name: "each file that is left keeps its draft, also over another file's save",
    events: [openedEvent("b"), typedEvent("other"), openedEvent("c"), typedEvent("last"), savedEvent("c", "last")],
    file: { path: "c", dirty: false },
    drafts: ["mine", "other"],
  },
  {
    name: "another text saved to the same file leaves the draft",
    events: [openedEvent("b"), openedEvent("a"), typedEvent("new"), savedEvent("a", "new")],
    file: { path: "a", text: "new", dirty: false },
    drafts: ["mine"],
  },
  {
    name: "a save that ends after another file opened leaves that file alone",
    events: [openedEvent("b"), savedEvent("a", "mine")],
    file: loadedFile("b", "stored"),
  },
  {
    name: "a draft that was put aside opens again, based on the version that it was written for",
    events: [
      openedEvent("b"),
      typedEvent("other"),
      { type: "draftOpened", draft: { path: "a", text: "mine", hash: "old" } },
    ],
    file: { path: "a", text: "mine", hash: "old", dirty: true },
    drafts: ["other"],
  },
  {
    name: "discarding keeps no draft",
    events: [{ type: "discarded", file: loadedFile("a", "stored"), text: "mine" }],
    file: loadedFile("a", "stored"),
  },
  {
    name: "text that is typed while the stored version loads is not discarded",
    events: [typedEvent("mine, and more"), { type: "discarded", file: loadedFile("a", "stored"), text: "mine" }],
    file: { path: "a", text: "mine, and more", dirty: true },
  },
])("$name", ({ events, file, drafts = [] }) => {
  const state = [openedEvent("a"), typedEvent("mine"), ...events].reduce(editorReducer, EMPTY_EDITOR);
  expect(state.file).toMatchObject(file);
  expect(state.drafts.map(({ text }) => text)).toEqual(drafts);
});

test.each([
  { lines: 159, bytes: 3000, truncated: false, level: "ok", warning: /^$/ },
  { lines: 160, bytes: 3000, truncated: false, level: "near", warning: /^$/ },
  { lines: 250, bytes: 3000, truncated: false, level: "near", warning: /^$/ },
  { lines: 201, bytes: 3000, truncated: true, level: "over", warning: /^201 lines saved, 200 load .* 1 line is not/ },
  {
    lines: 10,
    bytes: 30_720,
    truncated: true,
    level: "over",
    warning: /^30 KB saved, 19.5 KB load .* the rest is not/,
  },
])("$lines lines of $bytes bytes are $level", ({ level, warning, ...size }) => {
  const loadedPart = { loadedLines: Math.min(size.lines, 200), loadedBytes: Math.min(size.bytes, 20_000) };
  const budget = memoryBudget({ ...size, ...loadedPart, maxLines: 200, maxBytes: 20_000, hash: "" });
  expect(budget.level).toBe(level);
  expect(budget.warning ?? "").toMatch(warning);
});

test.each([
  ["Client notes!", "Client notes-.md"],
  ["../../etc/passwd", "etc-passwd.md"],
  ["Notes.MD", "Notes.md"],
  ["¿Clientes de São Paulo?", "Clientes de São Paulo-.md"],
  ["顧客メモ", "顧客メモ.md"],
  ["हिन्दी नोट्स", "हिन्दी नोट्स.md"],
  [" ?! ", undefined],
])("the topic %j is the file %j", (name, fileName) => {
  expect(memoryTopicFileName(name)).toBe(fileName);
});
