import { execFileSync } from "node:child_process";
import { mkdirSync, readFileSync, readlinkSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

/** The browser's zoom factor is this number raised to the zoom level. */
const ZOOM_STEP = 1.2;

const BLOCK_THIRD_PARTY_COOKIES = 1;
const ALLOW = 1;
const BLOCK = 2;

/**
 * Allows JavaScript on http and https pages only. This also disables scripts in PDFs that the app shows from an object
 * URL: such a script could open a dialog that asks for a password in the app's name.
 */
const PAGES_WITH_SCRIPTS = { "http://*,*": { setting: ALLOW }, "https://*,*": { setting: ALLOW } };

/**
 * Content settings that the app's own origins are granted without a prompt. Browsers ignore the ones they don't know.
 */
const GRANTED = [
  "local_network_access",
  "loopback_network",
  "local_network",
  "notifications",
  "clipboard",
  "media_stream_mic",
];

/**
 * A symbolic link whose target is the host name and the process id of the browser that uses the profile: "HOST-PID".
 */
const LOCK_FILE = "SingletonLock";
const LOCK_FILES = [LOCK_FILE, "SingletonSocket", "SingletonCookie"];
/** The time that a leftover browser may take to save its state and exit, before it is killed. */
const EXIT_TIMEOUT_MS = 10_000;
const KILL_TIMEOUT_MS = 5000;

export interface ProfileSettings {
  /** The default zoom factor; 1 is 100%. */
  readonly defaultZoom: number;
  /** The only host whose third-party cookies are allowed. */
  readonly cookieHost: string;
  /** The origins of the app's own pages. */
  readonly ownOrigins: readonly string[];
}

/**
 * Writes the browser preferences that have no command-line switch. The browser reads this file at start and rewrites it
 * at exit, so call this only while it is not running.
 */
export function prepareProfile(folder: string, { defaultZoom, cookieHost, ownOrigins }: ProfileSettings): void {
  const file = join(folder, "Default", "Preferences");
  const settings = readSettings(file);
  const profile = asRecord(settings.profile);
  const contentSettings = asRecord(profile.content_settings);
  const cookies = { [`${cookieHost},*`]: { setting: ALLOW } };
  // Grant the permissions in the profile. `Browser.setPermission` would also grant them to every page that the app
  // embeds.
  const own = Object.fromEntries(ownOrigins.map((origin) => [`${origin},*`, { setting: ALLOW }]));
  const granted = Object.fromEntries(GRANTED.map((name) => [name, own]));
  const changed = {
    ...settings,
    credentials_enable_service: false,
    translate: { enabled: false },
    // Without a toolbar, the download bubble would cover the page.
    download_bubble: { partial_view_enabled: false },
    profile: {
      ...profile,
      cookie_controls_mode: BLOCK_THIRD_PARTY_COOKIES,
      default_content_setting_values: { ...asRecord(profile.default_content_setting_values), javascript: BLOCK },
      content_settings: {
        ...contentSettings,
        exceptions: { ...asRecord(contentSettings.exceptions), cookies, javascript: PAGES_WITH_SCRIPTS, ...granted },
      },
    },
    partition: {
      ...asRecord(settings.partition),
      default_zoom_level: { x: Math.log(defaultZoom) / Math.log(ZOOM_STEP) },
      // Discard the zoom level stored by the last run: it was computed for that run's window size.
      per_host_zoom_levels: {},
    },
  };
  mkdirSync(join(folder, "Default"), { recursive: true, mode: 0o700 });
  writeFileSync(`${file}.new`, JSON.stringify(changed), { mode: 0o600, flush: true });
  renameSync(`${file}.new`, file);
}

/**
 * Waits for a leftover browser of a crashed run to exit, kills it if it hangs, then removes its profile lock. The
 * browser would otherwise reject a profile last used under another host name, as happens in containers. The caller must
 * hold the data folder's lock.
 */
export async function unlockProfile(folder: string): Promise<void> {
  if (!(await waitUntilUnused(folder, EXIT_TIMEOUT_MS))) {
    const pid = findBrowserPid(folder);
    if (pid) process.kill(pid, "SIGKILL");
    if (!(await waitUntilUnused(folder, KILL_TIMEOUT_MS))) {
      throw new Error(`Another browser still uses ${folder}. End it, then start again.`);
    }
  }
  for (const name of LOCK_FILES) rmSync(join(folder, name), { force: true });
}

async function waitUntilUnused(folder: string, timeoutMs: number): Promise<boolean> {
  const until = Date.now() + timeoutMs;
  // An exiting browser closes its socket first and its databases later, so wait until its process has ended, too.
  while (findBrowserPid(folder) || (await isListening(join(folder, "SingletonSocket")))) {
    if (Date.now() > until) return false;
    await sleep(50);
  }
  return true;
}

/** Returns the process id of the browser that uses the profile, or undefined if none does. */
function findBrowserPid(folder: string): number | undefined {
  try {
    const pid = /-(\d+)$/.exec(readlinkSync(join(folder, LOCK_FILE)))?.[1] ?? "";
    const commandLine =
      process.platform === "linux"
        ? readFileSync(`/proc/${pid}/cmdline`, "utf8")
        : execFileSync("ps", ["-ww", "-o", "args=", "-p", pid], { encoding: "utf8" });
    // After a crash of the system, another program can have the id.
    return commandLine.includes(`--user-data-dir=${folder}`) ? Number(pid) : undefined;
  } catch {
    return undefined; // There is no lock, or its process has exited.
  }
}

function isListening(socketFile: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(socketFile);
    const settle = (isOpen: boolean) => {
      socket.destroy();
      resolve(isOpen);
    };
    socket.once("connect", () => settle(true));
    socket.once("error", () => settle(false));
  });
}

function readSettings(file: string): Readonly<Record<string, unknown>> {
  try {
    return asRecord(JSON.parse(readFileSync(file, "utf8")));
  } catch {
    return {};
  }
}

function asRecord(value: unknown): Readonly<Record<string, unknown>> {
  return typeof value === "object" && value !== null ? { ...value } : {};
}
