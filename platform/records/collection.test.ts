import { appendFileSync, mkdtempSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { z } from "zod";
import { openCollection } from "./collection";

test("the log is compacted after many writes, and neither compaction nor a crash loses records", () => {
  const folder = mkdtempSync(join(tmpdir(), "collection-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const open = () => openCollection(folder, "notes", z.string());
  const notes = open();
  notes.put("first", "kept");
  for (let draft = 0; draft < 30; draft++) notes.put("long", `${draft}`.padEnd(1_000_000));
  notes.put("gone", "");
  notes.remove("gone");
  const file = join(folder, "notes.jsonl");
  expect(statSync(file).size).toBeLessThan(10_000_000);
  appendFileSync(file, '{"id":"torn","val');
  open().put("last", "after the crash");
  const read = open();
  expect([read.get("first"), read.get("long")?.trim(), read.get("last")]).toEqual(["kept", "29", "after the crash"]);
  expect(read.values()).toHaveLength(3);
});
