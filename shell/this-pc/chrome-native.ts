import { spawn } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { CHROME_EXTENSION_IDS, CHROME_HOST_NAME } from "@shared/this-pc/chrome-extension";

const WINDOWS_BROWSERS = [
  "Google\\Chrome",
  "Chromium",
  "Google\\Chrome for Testing",
  "Microsoft\\Edge",
  "BraveSoftware\\Brave-Browser",
];

const MAC_FOLDERS = [
  "Google/Chrome",
  "Chromium",
  "Google/Chrome for Testing",
  "Microsoft Edge",
  "BraveSoftware/Brave-Browser",
];

const LINUX_FOLDERS = [
  "google-chrome",
  "chromium",
  "google-chrome-for-testing",
  "microsoft-edge",
  "BraveSoftware/Brave-Browser",
];

export interface NativeHostOptions {
  readonly dataFolder: string;
  /** The path of the built script `worker/chrome-host`. */
  readonly hostScript: string;
  /** The Node.js executable that runs the script; by default this process's own. */
  readonly executable?: string;
  readonly platform?: NodeJS.Platform;
  readonly home?: string;
  /** Runs a program without waiting for it; replaced in tests. */
  readonly run?: (program: string, args: readonly string[]) => void;
}

/**
 * Registers the native messaging host of the Orvane extension for the user's browsers. Does not rewrite unchanged
 * files. Returns null on failure, which must not prevent the app from starting.
 */
export function registerChromeNativeHost(options: NativeHostOptions): { manifest: string; bridgeFile: string } | null {
  const { dataFolder, hostScript, executable = process.execPath, platform = process.platform } = options;
  const { home = homedir(), run = runHidden } = options;
  try {
    const folder = join(dataFolder, "native-host");
    const bridgeFile = bridgeFileIn(dataFolder);
    const isWindows = platform === "win32";
    const launcher = join(folder, isWindows ? "orvane-chrome-host.bat" : "orvane-chrome-host.sh");
    writeIfChanged(
      launcher,
      (isWindows ? batchLauncher : shellLauncher)({ bridgeFile, executable, hostScript }),
      0o755,
    );

    const manifest = join(folder, `${CHROME_HOST_NAME}.json`);
    const content = JSON.stringify(hostManifest(launcher), undefined, 2);
    const isChanged = writeIfChanged(manifest, content);
    if (isWindows) {
      const marker = join(folder, "registered.txt");
      if (isChanged || !existsSync(marker) || readFileSync(marker, "utf8") !== manifest) {
        for (const browser of WINDOWS_BROWSERS) {
          const key = `HKCU\\Software\\${browser}\\NativeMessagingHosts\\${CHROME_HOST_NAME}`;
          run("reg", ["add", key, "/ve", "/t", "REG_SZ", "/d", manifest, "/f"]);
        }
        writeFileSync(marker, manifest);
      }
    } else {
      const isMac = platform === "darwin";
      const root = join(home, isMac ? "Library/Application Support" : ".config");
      for (const browser of isMac ? MAC_FOLDERS : LINUX_FOLDERS) {
        try {
          writeIfChanged(join(root, browser, "NativeMessagingHosts", `${CHROME_HOST_NAME}.json`), content);
        } catch {
          // Continue with the other browsers.
        }
      }
    }
    return { manifest, bridgeFile };
  } catch (error) {
    console.warn("[chrome-native] could not register the native host:", error);
    return null;
  }
}

/** Call this when the app quits. The launcher then exits immediately instead of running files of the closed app. */
export function clearChromeBridge(dataFolder: string): void {
  try {
    rmSync(bridgeFileIn(dataFolder), { force: true });
  } catch {
    // Ignore the error: the native host then finds no worker and exits.
  }
}

/** Returns the folder that the user loads as an unpacked extension. */
export function chromeExtensionFolder(appFolder: string): string {
  return join(appFolder, "chrome-extension");
}

function bridgeFileIn(dataFolder: string): string {
  return join(dataFolder, "chrome-bridge.json");
}

function hostManifest(launcher: string): object {
  return {
    name: CHROME_HOST_NAME,
    description: "Orvane Zoravar: lets the Orvane extension work in your Chrome tabs when you ask",
    path: launcher,
    type: "stdio",
    allowed_origins: CHROME_EXTENSION_IDS.map((id) => `chrome-extension://${id}/`),
  };
}

interface Launched {
  readonly bridgeFile: string;
  readonly executable: string;
  readonly hostScript: string;
}

function shellLauncher({ bridgeFile, executable, hostScript }: Launched): string {
  const quote = (path: string) => `'${path.replaceAll("'", "'\\''")}'`;
  return `#!/bin/sh
[ -e ${quote(bridgeFile)} ] || exit 0
export ORVANE_BRIDGE_FILE=${quote(bridgeFile)}
exec ${quote(executable)} ${quote(hostScript)} "$@"
`;
}

function batchLauncher({ bridgeFile, executable, hostScript }: Launched): string {
  // Escape percent signs, which would start a variable in a batch file.
  const quote = (path: string) => `"${path.replaceAll("%", "%%")}"`;
  const lines = [
    "@echo off",
    "chcp 65001 >nul", // Selects UTF-8, for paths such as that of a user named José.
    `if not exist ${quote(bridgeFile)} exit /b 0`,
    `set ${quote(`ORVANE_BRIDGE_FILE=${bridgeFile}`)}`,
    `${quote(executable)} ${quote(hostScript)} %*`,
  ];
  return lines.map((line) => `${line}\r\n`).join("");
}

/** Writes a file if its content has changed. Returns whether it did. */
function writeIfChanged(file: string, content: string, mode?: number): boolean {
  if (existsSync(file) && readFileSync(file, "utf8") === content) return false;
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, content, { mode });
  return true;
}

function runHidden(program: string, args: readonly string[]): void {
  const child = spawn(program, args, { stdio: "ignore", windowsHide: true });
  // The user can still load the extension later; it then reports that it is not connected.
  child.once("error", () => {});
  child.unref();
}
