import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { searchFolder } from "./folder";

test("a search goes on when a file is deleted meanwhile, for example by a build", async () => {
  const folder = mkdtempSync(join(tmpdir(), "code-search-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  for (const name of ["a", "b", "c"]) writeFileSync(join(folder, name), "needle");
  const { signal } = new AbortController();
  // The search checks the signal before each path. At the second check, it has listed the folder but not yet read "a".
  const checkSignal = vi.spyOn(signal, "throwIfAborted").mockImplementation(() => {
    if (checkSignal.mock.calls.length === 2) rmSync(join(folder, "b"));
  });
  expect(await searchFolder(folder, "needle", signal)).toEqual(["a:1: needle", "c:1: needle"]);
});

test("a search finds lines in long files and in the encodings of older programs, and skips binary files", async () => {
  const folder = mkdtempSync(join(tmpdir(), "code-search-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, "latin.csv"), Buffer.from("Müller;1", "latin1"));
  writeFileSync(join(folder, "utf-16.txt"), Buffer.from("\ufeffMüller", "utf16le"));
  writeFileSync(join(folder, "long.log"), `${"ok\n".repeat(1_000_000)}Müller`);
  writeFileSync(join(folder, "binary"), "Müller\0");
  const found = await searchFolder(folder, "Müller", new AbortController().signal);
  expect(found).toEqual(["latin.csv:1: Müller;1", "long.log:1000001: Müller", "utf-16.txt:1: Müller"]);
});
