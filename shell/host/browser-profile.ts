import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";

/** The browser's zoom factor is this number raised to the zoom level. */
const ZOOM_STEP = 1.2;

const BLOCK_THIRD_PARTY_COOKIES = 1;
const ALLOW = 1;

const LOCK_FILES = ["SingletonLock", "SingletonSocket", "SingletonCookie"];

/**
 * Writes the browser preferences that have no command-line switch. The browser reads this file at start and rewrites it
 * at exit, so call this only while it is not running.
 */
export function prepareProfile(folder: string, defaultZoom: number, cookieHost: string): void {
  const file = join(folder, "Default", "Preferences");
  const settings = readSettings(file);
  const profile = asRecord(settings.profile);
  const contentSettings = asRecord(profile.content_settings);
  const cookies = { [`${cookieHost},*`]: { setting: ALLOW } };
  const changed = {
    ...settings,
    credentials_enable_service: false,
    translate: { enabled: false },
    // Without a toolbar, the download bubble would cover the page.
    download_bubble: { partial_view_enabled: false },
    profile: {
      ...profile,
      cookie_controls_mode: BLOCK_THIRD_PARTY_COOKIES,
      content_settings: { ...contentSettings, exceptions: { ...asRecord(contentSettings.exceptions), cookies } },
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
 * Waits for a leftover browser from an earlier run to exit, then removes its profile lock. The browser would otherwise
 * reject a profile last used under another host name, as happens in containers. The caller must hold the data folder's
 * lock.
 */
export async function unlockProfile(folder: string, timeoutMs = 5000): Promise<void> {
  const until = Date.now() + timeoutMs;
  while (await isListening(join(folder, "SingletonSocket"))) {
    if (Date.now() > until) throw new Error(`Another browser still uses ${folder}. End it, then start again.`);
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  for (const name of LOCK_FILES) rmSync(join(folder, name), { force: true });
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
