import { execFile } from "node:child_process";
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, relative } from "node:path";
import { promisify } from "node:util";
import { afterEach, beforeEach, expect, test } from "vitest";
import { planSwap } from "./install-update.mjs";

let parent: string;
let installed: string;
let staged: string;
beforeEach(() => {
  parent = mkdtempSync(join(tmpdir(), "install-update-"));
  installed = join(parent, "orvane");
  staged = join(parent, "orvane.update/orvane");
  writeApp(installed, "old");
  writeApp(staged, "new");
});
afterEach(() => rmSync(parent, { recursive: true }));

/** Writes a fake app that prints its name and options, reports that it has started, and exits. */
function writeApp(folder: string, name: string, script?: string): void {
  const working = `console.log("ran ${name}", ...process.argv.slice(2)); process.send({}, () => process.exit());`;
  mkdirSync(join(folder, "scripts"), { recursive: true });
  writeFileSync(join(folder, "scripts/start.mjs"), `// ${name}\n${script ?? working}`);
}

test.each([
  { platform: "linux", data: "orvane-data", moved: ["orvane", "orvane.update/orvane"] },
  { platform: "darwin", data: "data", moved: ["orvane", "orvane.update/orvane"] },
  { platform: "win32", data: "data", moved: ["orvane/scripts", "orvane.update/orvane/scripts"] },
  { platform: "linux", data: "orvane/data", moved: ["orvane/scripts", "orvane.update/orvane/scripts"] },
])("on $platform with the data in $data, the swap moves $moved", ({ platform, data, moved }) => {
  mkdirSync(join(parent, data));
  const renames = planSwap({ installed, staged, data: join(parent, data) }, platform);
  expect(renames.map(([from]) => relative(parent, from))).toEqual(moved);
});

const BROKEN = "process.exit(1)";
const INTERRUPTED = "process.kill(process.ppid); setInterval(() => {}, 1000)";

test.each([
  { restart: true, kept: "new", output: /ran new --port 5/ },
  { restart: true, script: BROKEN, kept: "old", output: /ran old --port 5/, error: "the new version did not start" },
  { restart: true, script: INTERRUPTED, kept: "old", output: /^(?!.*ran)/s, error: "it was interrupted" },
  { restart: true, isReopened: true, kept: "old", output: /^(?!.*ran)/s },
  { restart: false, kept: "new", output: /^(?!.*ran)/s },
  { restart: false, ownFile: "start.sh", kept: "new", output: /^(?!.*ran)/s },
  { restart: false, script: BROKEN, kept: "old", output: /^(?!.*ran)/s, error: "the new version did not start" },
  { restart: false, script: INTERRUPTED, kept: "old", output: /^(?!.*ran)/s, error: "it was interrupted" },
])(
  "keeps the $kept version (restart: $restart, script: $script, reopened: $isReopened, own file: $ownFile)",
  async ({ restart, script, isReopened, ownFile = "", kept, output, error }) => {
    if (script) writeApp(staged, "new", script);
    const update = { installed, staged, data: join(parent, "data"), args: ["--port", "5"], restart };
    mkdirSync(update.data);
    if (ownFile) writeFileSync(join(installed, ownFile), "");
    if (isReopened) writeFileSync(join(update.data, "window-in-use.json"), "{}");
    // Run this in a separate process, because installing changes the working directory and handles signals.
    const runner = join(parent, "run.mjs");
    const module = new URL("./install-update.mjs", import.meta.url);
    writeFileSync(runner, `await (await import("${module}")).installUpdate(${JSON.stringify(update)});`);
    const { stdout } = await promisify(execFile)(process.execPath, [runner]);
    expect(stdout).toMatch(output);
    expect(readFileSync(join(installed, "scripts/start.mjs"), "utf8")).toContain(`// ${kept}`);
    expect(existsSync(join(installed, ownFile))).toBe(true);
    expect(existsSync(join(parent, "orvane.update"))).toBe(false);
    const errorFile = join(update.data, "update-error.txt");
    expect(existsSync(errorFile) ? readFileSync(errorFile, "utf8") : "").toContain(error ?? "");
    expect(existsSync(errorFile)).toBe(error !== undefined);
  },
);
