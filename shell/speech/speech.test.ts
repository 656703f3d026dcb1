import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { createSpeech } from "./speech";

/**
 * A fake helper that implements the protocol. Its endpoint argument selects how it ends. It ignores "stop", so it must
 * be killed.
 */
const HELPER = `#!${process.execPath}
const { appendFileSync } = require("node:fs");
const endpoint = process.argv[2];
const write = (line) => console.log(typeof line === "string" ? line : JSON.stringify(line));
appendFileSync(__dirname + "/pids", process.pid + "\\n");
write({ ready: true });
write("not JSON");
write({ text: "endpoint " + endpoint });
if (endpoint === "1") process.exit(3);
if (endpoint === "2") {
  write({ error: "No access", reason: "mic-permission" });
  process.exit(1);
}
process.stdin.on("data", (text) => {
  if (!String(text).includes("finish")) return;
  write({ partial: false, text: "all of it" });
  process.exit(0);
});
`;

/** A fake of the compiler that is part of Windows. It outputs the helper above. */
const COMPILER = `#!/bin/sh
echo built >> "$(dirname "$0")/builds"
[ -e "$(dirname "$0")/broken" ] && { echo "error CS1002: ; expected"; exit 1; }
for argument; do case "$argument" in /out:*) out="\${argument#/out:}";; esac; done
cp "$(dirname "$0")/helper" "$out" && chmod +x "$out"
`;

describe.skipIf(process.platform === "win32")("dictation", () => {
  let root: string;
  let framework: string;
  let events: object[];
  const send = (channel: string, payload: object) => events.push({ channel: channel.slice(7), ...payload });
  const createTestSpeech = (platform = "win32") =>
    createSpeech({ platform, systemRoot: root, cacheFolder: join(root, "speech") });
  const readLines = (file: string) => readFileSync(file, "utf8").trim().split("\n");

  beforeEach(() => {
    root = mkdtempSync(join(tmpdir(), "orvane-speech-"));
    framework = join(root, "Microsoft.NET/Framework64/v4.0.30319");
    events = [];
    mkdirSync(framework, { recursive: true });
    writeFileSync(join(framework, "csc.exe"), COMPILER);
    chmodSync(join(framework, "csc.exe"), 0o755);
    writeFileSync(join(framework, "helper"), HELPER);
    vi.spyOn(console, "warn").mockReturnValue();
  });
  afterEach(() => {
    vi.restoreAllMocks();
    rmSync(root, { recursive: true, force: true });
  });

  test("a later start replaces a run without a word, and the helper is built once", async () => {
    const speech = createTestSpeech();
    await speech.start(send, { endpointMs: 1234.6 });
    await vi.waitFor(() => expect(events).toEqual([{ channel: "transcript", partial: true, text: "endpoint 1235" }]));
    events = [];
    await speech.start(send, { endpointMs: -5 });
    await vi.waitFor(() => expect(events).toHaveLength(1));
    const [first = 0, second = 0] = readLines(join(root, "speech/pids")).map(Number);
    await vi.waitFor(() => expect(() => process.kill(first, 0)).toThrow());
    speech.finish();
    await vi.waitFor(() =>
      expect(events).toEqual([
        { channel: "transcript", partial: true, text: "endpoint 0" },
        { channel: "transcript", partial: false, text: "all of it" },
        { channel: "end", code: 0 },
      ]),
    );
    expect(() => process.kill(second, 0)).toThrow();
    expect(readLines(join(framework, "builds"))).toHaveLength(1);
  });

  test("of two starts during one build only the later runs, and a stop or finish cancels it", async () => {
    const speech = createTestSpeech();
    const starts = [speech.start(send, { endpointMs: 3 }), speech.start(send, { endpointMs: 4 })];
    await Promise.all(starts);
    await vi.waitFor(() => expect(events).toEqual([{ channel: "transcript", partial: true, text: "endpoint 4" }]));
    speech.stop();

    rmSync(join(root, "speech"), { recursive: true });
    events = [];
    const stopped = speech.start(send);
    speech.stop();
    await stopped;
    expect(events).toEqual([]);
    const finished = speech.start(send);
    speech.finish();
    await finished;
    expect(events).toEqual([{ channel: "end", code: 1, reason: "engine-error" }]);
    expect(() => readLines(join(root, "speech/pids"))).toThrow();
  });

  test.each([
    { fault: "a crash", endpointMs: 1, reason: "engine-error" },
    { fault: "a failure that the helper reports", endpointMs: 2, reason: "mic-permission" },
    { fault: "a failed build", endpointMs: 0, reason: "helper-build-failed" },
  ])("$fault ends the run with the reason $reason", async ({ endpointMs, reason }) => {
    if (reason === "helper-build-failed") writeFileSync(join(framework, "broken"), "");
    await createTestSpeech().start(send, { endpointMs });
    await vi.waitFor(() => expect(events.at(-1)).toEqual({ channel: "end", code: 1, reason }));
  });

  test("other systems have no dictation", async () => {
    await createTestSpeech("linux").start(send);
    expect(events).toEqual([{ channel: "end", code: 2, reason: "unsupported-platform" }]);
  });
});
