import { execFileSync } from "node:child_process";
import { chmodSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { clearChromeBridge, registerChromeNativeHost } from "./chrome-native";

let home: string;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), "it's a home-"));
});
afterEach(() => rmSync(home, { recursive: true }));

test.runIf(process.platform !== "win32")("the launcher runs the host only while the app runs", () => {
  const executable = join(home, "node");
  writeFileSync(executable, '#!/bin/sh\necho "$ORVANE_BRIDGE_FILE|$*"\n');
  chmodSync(executable, 0o755);
  const registered = registerChromeNativeHost({
    dataFolder: home,
    hostScript: "/the host.js",
    executable,
    home,
    platform: "linux",
  });
  const manifest = join(home, ".config/chromium/NativeMessagingHosts/com.orvane.zoravar.json");
  const { path } = JSON.parse(readFileSync(manifest, "utf8"));
  const launch = () => execFileSync(path, ["chrome-extension://x/"], { encoding: "utf8" });

  expect(launch()).toBe("");
  writeFileSync(registered?.bridgeFile ?? "", "{}");
  expect(launch()).toBe(`${registered?.bridgeFile}|/the host.js chrome-extension://x/\n`);
  clearChromeBridge(home);
  expect(launch()).toBe("");
});

test("Windows browsers are registered once, and again only when the manifest has changed", () => {
  const keys: (string | undefined)[] = [];
  const registerHost = (executable: string) =>
    registerChromeNativeHost({
      ...{ dataFolder: home, hostScript: "host.js", executable, platform: "win32" },
      run: (_program, args) => keys.push(args[1]),
    });
  registerHost("a.exe");
  expect(keys).toHaveLength(5);
  expect(keys[0]).toBe("HKCU\\Software\\Google\\Chrome\\NativeMessagingHosts\\com.orvane.zoravar");
  const launcher = join(home, "native-host/orvane-chrome-host.bat");
  const written = statSync(launcher).mtimeMs;
  registerHost("a.exe");
  expect(statSync(launcher).mtimeMs).toBe(written);
  registerHost("moved.exe");
  expect(readFileSync(launcher, "utf8")).toContain('"moved.exe" "host.js" %*\r\n');
  expect(keys).toHaveLength(5);
});

test("a folder that can't be written ends in a warning, not in a failed start", () => {
  const file = join(home, "file");
  writeFileSync(file, "");
  expect(registerChromeNativeHost({ dataFolder: file, hostScript: "host.js", home })).toBeNull();
});
