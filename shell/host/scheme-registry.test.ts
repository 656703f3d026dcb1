import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { schemeRegistry } from "./scheme-registry";

const home = mkdtempSync(join(tmpdir(), "scheme-registry-"));
afterAll(() => rmSync(home, { recursive: true }));

/** Registers the scheme "demo" and returns the system commands that this ran. */
async function claimScheme(platform: string, command: readonly string[]): Promise<string[][]> {
  const calls: string[][] = [];
  const run = async (...call: string[]) => {
    calls.push(call);
    return "";
  };
  await schemeRegistry({ command, icon: "/icon.png" }, { platform, home, env: {}, run }).claim(["demo"]);
  return calls;
}

test("the macOS applet declares the scheme before it is signed, and quotes the command and the link", async () => {
  const path = `/Alex's "apps"/$HOME\\start.mjs`;
  const calls = await claimScheme("darwin", ["printf", "%s|", path]);
  const steps = calls.map((call) => call.join(" "));
  const declared = steps.findIndex((step) => step.includes('"CFBundleURLSchemes":["demo"]'));
  expect(steps[declared + 1]).toMatch(/^codesign/);
  const [, line = ""] = /do shell script (".*") & quoted form of theLink/.exec(steps[0] ?? "") ?? [];
  expect(execFileSync("sh", ["-c", `${JSON.parse(line)}link`], { encoding: "utf8" })).toBe(`${path}|link|`);
});

test("the Windows command is the user's own, and quotes each word", async () => {
  const calls = await claimScheme("win32", ["C:\\Program Files\\node.exe", "--"]);
  expect(calls.at(-1)).toEqual(
    expect.arrayContaining([
      "HKCU\\Software\\Classes\\demo\\shell\\open\\command",
      '"C:\\Program Files\\node.exe" "--" "%1"',
    ]),
  );
});

test("the desktop entry runs the command as it is, whatever its characters", async () => {
  const words = ["printf", "%s|", `/my "apps"/100%/$x`, "it's"];
  await claimScheme("linux", words);
  const entry = readFileSync(join(home, ".local/share/applications/orvane-zoravar.desktop"), "utf8");
  const [, script = ""] = /^Exec=(\S+) %u$/m.exec(entry) ?? [];
  expect(execFileSync(script, ["demo://link"], { encoding: "utf8" })).toBe(`${words[2]}|it's|demo://link|`);
});
