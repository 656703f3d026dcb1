import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { withoutSecrets } from "@shared/values/without-secrets";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { RendererLog, shouldPersistRendererLine } from "./renderer-log";

let folder: string;
beforeEach(() => {
  folder = join(mkdtempSync(join(tmpdir(), "orvane-log-")), "logs");
  vi.spyOn(process.stderr, "write").mockReturnValue(true);
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(join(folder, ".."), { recursive: true });
});

test.each([
  ["GET https://x.y/a?token=abc&b=%20#code=def failed", "GET https://x.y/a?token=…&b=…#code=… failed"],
  ["at /pair?email=a@b.c (app.js:1)", "at /pair?email=… (app.js:1)"],
  ["wss://me:secret@host/pty", "wss://…@host/pty"],
  ["authorization: Bearer abc.def-1", "authorization: Bearer …"],
  ["key orvane_pat_0123456789abcdef refused", "key orvane_pat_… refused"],
  ['{"refresh_token": "0123456789ab","expires_in":3600}', '{"refresh_token": "…","expires_in":3600}'],
  ["jwt eyJhbGciOi.eyJzdWIi.c2ln!", "jwt …!"],
  ["a plain line: 1 = 2", "a plain line: 1 = 2"],
])("%s is logged without its secrets", (text, logged) => {
  expect(withoutSecrets(text)).toBe(logged);
});

test("warnings and errors are persisted, and info lines only if they explain a turn", () => {
  expect(shouldPersistRendererLine("warn", "[orvane backend] x")).toBe(true);
  expect(shouldPersistRendererLine("info", "[orvane backend] x")).toBe(false);
  expect(shouldPersistRendererLine("info", "[orvane live] reconnected")).toBe(true);
  expect(shouldPersistRendererLine("info", "[orvane live] event message.part")).toBe(false);
  expect(shouldPersistRendererLine("debug", "[orvane live] reconnected")).toBe(false);
});

test("a full log is rotated, a deleted log folder is recreated, and no terminal obeys what a page logs", () => {
  const log = new RendererLog(folder, 100);
  const readLog = (name: string) => readFileSync(join(folder, name), "utf8");
  log.logConsoleLine({ level: "error", text: `long ${"x".repeat(80)}\n  at a`, source: "app.js", line: 3 });
  log.logConsoleLine({ level: "warning", text: "second", source: "app.js?v=1", line: 4 });
  expect(readLog("renderer.log.1")).toMatch(/^\S+Z \[renderer:error\] long x+ ⏎ at a \(app\.js:3\)\n$/);
  expect(readLog("renderer.log")).toMatch(/ \[renderer:warn\] second \(app\.js\?v=…\)\n$/);
  rmSync(folder, { recursive: true });
  log.logRenderer("third\x1b[2J");
  expect(readLog("renderer.log")).toMatch(/ third\\x1b\[2J\n$/);

  const before = process.cpuUsage();
  log.logRenderer(`${" ".repeat(200_000)}x`);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});
