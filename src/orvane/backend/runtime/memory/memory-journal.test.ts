import { expect, test } from "vitest";
import { lineDiff } from "./line-diff";
import { createMemoryJournal } from "./memory-journal";
import { memoryRelativePath } from "./memory-paths";
import { textBeforeEdit } from "./text-before-edit";

const KEY = "orvane.memory-journal.v1";
const chat = { botId: "ada", path: "tea.md", actor: "bot", via: "chat", threadId: "t1" } as const;

function memoryStorage(text?: string) {
  const texts = new Map(text === undefined ? [] : [[KEY, text]]);
  return {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, value: string) => void texts.set(key, value),
  };
}

test.each([
  { before: null, after: "tea", entry: { kind: "created", before: null, after: "tea", added: 1 } },
  { before: "tea", after: "milk", entry: { kind: "edited", before: "tea", after: "milk", diff: "- tea\n+ milk" } },
  { before: "tea", after: null, entry: { kind: "deleted", before: "tea", after: null } },
  { before: undefined, after: "tea", entry: { kind: "edited", after: null, added: 1 } },
  { before: "tea", after: "x".repeat(65_537), entry: { kind: "edited", after: null } },
])("a change from $before is recorded as $entry.kind", ({ before, after, entry }) => {
  const journal = createMemoryJournal(memoryStorage());
  const recorded = journal.record({ ...chat, before, after });
  expect(recorded).toMatchObject(entry);
  expect(recorded && "before" in recorded).toBe("before" in entry);
  expect(journal.seenThisRun("ada", "tea.md")).toBe(after);
});

test("the journal survives a reload, holds 40 entries per bot and skips no-op changes", () => {
  const storage = memoryStorage("broken {");
  const journal = createMemoryJournal(storage);
  expect(journal.record({ ...chat, before: "tea", after: "tea" })).toBeUndefined();
  for (let cup = 1; cup <= 41; cup++) journal.record({ ...chat, before: `${cup - 1}`, after: `${cup}` });
  const kept = createMemoryJournal(storage).entries("ada");
  expect([kept.length, kept[0]?.after, kept.at(-1)?.after]).toEqual([40, "41", "2"]);
});

test("two windows share one journal, and a change seen by both is recorded once", () => {
  const storage = memoryStorage();
  const [one, other] = [createMemoryJournal(storage), createMemoryJournal(storage)];
  for (const journal of [one, other]) journal.record({ ...chat, before: "tea", after: "milk", source: "prt_7f3A9c21" });
  other.record({ ...chat, before: "milk", after: "water" });
  one.record({ ...chat, before: "water", after: "tea" });
  expect(one.entries("ada").map(({ after }) => after)).toEqual(["tea", "water", "milk"]);
  expect(other.entries("ada")).toEqual(one.entries("ada"));
});

test("an oversized journal evicts the oldest entries across all bots", () => {
  const storage = memoryStorage();
  let time = 0;
  const journal = createMemoryJournal(storage, () => ++time);
  for (let turn = 0; turn < 12; turn++) {
    const botId = turn % 2 === 0 ? "ada" : "bo";
    journal.record({ ...chat, botId, before: "a".repeat(60_000), after: `${turn}${"b".repeat(60_000)}` });
  }
  expect(storage.getItem(KEY)?.length).toBeLessThanOrEqual(1_000_000);
  const left = [...journal.entries("ada"), ...journal.entries("bo")].map(({ at }) => at).sort((a, b) => a - b);
  expect(left).toEqual([9, 10, 11, 12]);
});

test("a diff counts lines and stops after forty", () => {
  expect(lineDiff("a\nb\nb", "b\na\nc")).toEqual({ added: 1, removed: 1, diff: "- b\n+ c" });
  const lines = Array.from({ length: 50 }, (_, index) => `${index}`).join("\n");
  expect(lineDiff("", lines).diff.split("\n").at(-1)).toBe("… 10 more");
});

test.each([
  ["/workspace/.zendrel/memory/people/ann.md", "people/ann.md"],
  [".zendrel\\memory\\tea.md", "tea.md"],
  ["/workspace/.zendrel/memory/../skills/a.md", undefined],
  ["/workspace/.zendrel/memory/", undefined],
  ["/workspace/tea.md", undefined],
])("%s has the memory path %s", (path, relative) => {
  expect(memoryRelativePath(path)).toBe(relative);
});

test.each([
  ["edit", { oldString: "green", newString: "black" }, "black tea", "green tea"],
  ["edit", { oldString: "green", newString: "tea" }, "tea and tea", undefined],
  ["edit", { oldString: "green", newString: "black", replaceAll: true }, "black tea", undefined],
  ["edit", { oldString: "green", newString: "" }, " tea", undefined],
  ["write", { content: "black tea" }, "black tea", undefined],
])("undoing %s with %o turns %s into %s", (tool, input, after, before) => {
  expect(textBeforeEdit(tool, input, after)).toBe(before);
});
