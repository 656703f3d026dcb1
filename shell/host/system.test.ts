import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { showInFileManager } from "./system";

const folder = mkdtempSync(join(tmpdir(), "orvane-system-"));

afterEach(() => {
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
  rmSync(folder, { recursive: true, force: true });
});

test("on Windows, Explorer gets a path with backslashes only, because it does not find others", async () => {
  const log = join(folder, "arguments");
  const explorer = join(folder, "explorer.exe");
  writeFileSync(explorer, `#!/bin/sh\nprintf '%s\\n' "$@" > '${log}'\n`);
  chmodSync(explorer, 0o755);
  vi.stubEnv("PATH", `${folder}:${process.env.PATH}`);
  vi.stubGlobal("process", Object.create(process, { platform: { value: "win32" } }));
  await showInFileManager("C:\\Users\\Ada L/bills/a.pdf");
  expect(readFileSync(log, "utf8")).toBe("/select,\nC:\\Users\\Ada L\\bills\\a.pdf\n");
});
