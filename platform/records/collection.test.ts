import { appendFileSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { z } from "zod";
import { openCollection } from "./collection";

vi.mock("node:fs", async (original) => {
  const real = await original<typeof import("node:fs")>();
  return { ...real, appendFileSync: vi.fn(real.appendFileSync), readFileSync: vi.fn(real.readFileSync) };
});

test("the log is compacted after many writes, and neither compaction nor a crash loses records", () => {
  const folder = mkdtempSync(join(tmpdir(), "collection-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const openNotes = () => openCollection(folder, "notes", z.string());
  const notes = openNotes();
  notes.put("first", "kept");
  for (let draft = 0; draft < 30; draft++) notes.put("long", `${draft}`.padEnd(1_000_000));
  notes.put("gone", "");
  notes.remove("gone");
  const file = join(folder, "notes.jsonl");
  expect(statSync(file).size).toBeLessThan(10_000_000);
  appendFileSync(file, '\n{"id":"torn","val');
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  openNotes().put("last", "after the crash");
  const read = openNotes();
  expect([read.get("first"), read.get("long")?.trim(), read.get("last")]).toEqual(["kept", "29", "after the crash"]);
  expect(read.values()).toHaveLength(3);
  expect(warn).toHaveBeenCalledWith(
    expect.stringMatching(/^\[platform\] 1 of \d+ lines in .*notes.jsonl can't be read$/),
  );
});

test("a record that only a later version can read survives the compaction by this one, but not an erasure", () => {
  const folder = mkdtempSync(join(tmpdir(), "collection-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  vi.spyOn(console, "warn").mockReturnValue();
  const openLater = () => openCollection(folder, "notes", z.union([z.string(), z.number()]));
  const openNotes = () => openCollection(folder, "notes", z.string());
  openLater().put("new", 300);
  for (const id of ["changed", "removed"]) {
    openNotes().put(id, "earlier");
    openLater().put(id, 1);
  }
  const notes = openNotes();
  notes.put("changed", "latest");
  notes.remove("removed");
  for (let draft = 0; draft < 300; draft++) notes.put("short", `${draft}`);
  expect(openNotes().values()).toEqual(["latest", "299"]);
  expect(readFileSync(join(folder, "notes.jsonl"), "utf8").split("\n").length).toBeLessThan(10);
  expect(openLater().values()).toEqual(["latest", "299", 300]);
  openNotes().purge(() => false);
  expect(openLater().values()).toEqual(["latest", "299"]);
});

test("a collection may be larger than the longest string", () => {
  const folder = mkdtempSync(join(tmpdir(), "collection-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  openCollection(folder, "notes", z.string()).put("first", "kept");
  vi.mocked(readFileSync).mockImplementationOnce((file, encoding) => {
    if (encoding) throw new Error("Cannot create a string longer than 0x1fffffe8 characters");
    return readFileSync(file);
  });
  expect(openCollection(folder, "notes", z.string()).values()).toEqual(["kept"]);
});

test("a write that fails halfway on a full disk does not spoil the next one", () => {
  const folder = mkdtempSync(join(tmpdir(), "collection-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const openNotes = () => openCollection(folder, "notes", z.string());
  const notes = openNotes();
  notes.put("first", "kept");
  vi.mocked(appendFileSync).mockImplementationOnce((file, line) => {
    writeFileSync(file, String(line).slice(0, 10), { flag: "a" });
    throw new Error("The disk is full");
  });
  expect(() => notes.put("second", "refused")).toThrow("The disk is full");
  notes.put("third", "kept");
  expect(openNotes().values()).toEqual(["kept", "kept"]);
});

test("a disk without room for a compacted copy refuses neither the start nor the writes that still fit", () => {
  const folder = mkdtempSync(join(tmpdir(), "collection-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  vi.spyOn(console, "warn").mockReturnValue();
  const openNotes = () => openCollection(folder, "notes", z.string());
  const notes = openNotes();
  mkdirSync(join(folder, "notes.jsonl.new", "taken"), { recursive: true }); // makes each compaction fail
  for (let draft = 0; draft < 5; draft++) notes.put("long", `${draft}`.padEnd(1_000_000));
  for (let draft = 0; draft < 200; draft++) notes.put("short", `${draft}`);
  expect([openNotes().get("long")?.trim(), openNotes().get("short")]).toEqual(["4", "199"]);
});

test("a record that can't be erased on a full disk is still listed, so that it does not come back unnoticed", () => {
  const folder = mkdtempSync(join(tmpdir(), "collection-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const secrets = openCollection(folder, "secrets", z.string());
  for (const id of ["one", "two"]) secrets.put(id, id);
  mkdirSync(join(folder, "secrets.jsonl.new", "taken"), { recursive: true }); // makes the new file fail
  expect(() => secrets.purge((id) => id === "one")).toThrow();
  expect(secrets.values()).toEqual(["one", "two"]);
  rmSync(join(folder, "secrets.jsonl.new"), { recursive: true });
  secrets.purge((id) => id === "one");
  for (const values of [secrets.values(), openCollection(folder, "secrets", z.string()).values()])
    expect(values).toEqual(["two"]);
});
