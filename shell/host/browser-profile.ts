import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";

/** How the browser measures zoom: each level is a fifth more than the one before. */
const ZOOM_STEP = 1.2;

const LOCK_FILES = ["SingletonLock", "SingletonSocket", "SingletonCookie"];

/**
 * Settings that have no switch on the command line. The browser reads this file when it starts and writes it when it
 * ends, so it may only be touched in between.
 */
export function prepareProfile(folder: string, usualZoom: number): void {
  const file = join(folder, "Default", "Preferences");
  const settings = readSettings(file);
  const changed = {
    ...settings,
    credentials_enable_service: false,
    translate: { enabled: false },
    // A window without bars has no room for it: the browser would draw it over the page.
    download_bubble: { partial_view_enabled: false },
    partition: {
      ...asRecord(settings.partition),
      default_zoom_level: { x: Math.log(usualZoom) / Math.log(ZOOM_STEP) },
    },
  };
  mkdirSync(join(folder, "Default"), { recursive: true, mode: 0o700 });
  writeFileSync(`${file}.new`, JSON.stringify(changed), { mode: 0o600 });
  renameSync(`${file}.new`, file);
}

/**
 * Waits until a browser that an earlier start left behind has ended, and takes its lock away. The browser itself would
 * refuse a profile that was last used under another host name, as happens to a container. Only whoever owns the
 * folder may call this.
 */
export async function freeProfile(folder: string, patience = 5000): Promise<void> {
  const until = Date.now() + patience;
  while (await answers(join(folder, "SingletonSocket"))) {
    if (Date.now() > until) throw new Error(`Another browser still uses ${folder}. End it, then start again.`);
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  for (const name of LOCK_FILES) rmSync(join(folder, name), { force: true });
}

function answers(socketFile: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(socketFile);
    const answer = (isOpen: boolean) => {
      socket.destroy();
      resolve(isOpen);
    };
    socket.once("connect", () => answer(true));
    socket.once("error", () => answer(false));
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
