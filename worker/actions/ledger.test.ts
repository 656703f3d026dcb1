import { mkdtempSync, rmSync, symlinkSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { Ledger } from "./ledger";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "ledger-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

test("an action that had begun before a crash is known afterwards", () => {
  const file = join(folder, "ledger.json");
  new Ledger(file).write({ actionId: "a1", thread: "t1", method: "shell.run", phase: "started", at: 1 });
  expect(new Ledger(file).find("t1", "a1")?.phase).toBe("unknown");
});

test("a record that can't be read does not count as empty, or a repeated action would happen twice", () => {
  const file = join(folder, "ledger.json");
  symlinkSync(file, file); // Reading it fails, but it could be replaced.
  expect(() => new Ledger(file)).toThrow("ELOOP");
});
