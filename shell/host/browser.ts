import { spawn } from "node:child_process";
import type { Readable, Writable } from "node:stream";
import { freeProfile, prepareProfile } from "./browser-profile";
import { BrowserGone, DevTools } from "./devtools";

/** The first that knows every part of style sheets that the page uses. */
const OLDEST_VERSION = 123;

const STARTING_LASTS_MS = 60_000;
const CLOSING_LASTS_MS = 5000;
const MOST_TRIES = 3;

const SWITCHES = [
  "--remote-debugging-pipe",
  "--no-first-run",
  "--no-default-browser-check",
  "--hide-crash-restore-bubble",
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-extensions",
  "--disable-sync",
];

export interface BrowserStart {
  readonly program: string;
  /** The folder of its profile, which nothing else uses. */
  readonly profile: string;
  readonly title: string;
  /** What the window shows until its page is there. */
  readonly ground: Ground;
  /** 1 is the size that the page's own styles give. */
  readonly usualZoom: number;
}

export interface Ground {
  readonly color: string;
  readonly isDark: boolean;
}

/** A browser of this app's own, with one window that has no bars. */
export interface Browser {
  readonly devtools: DevTools;
  /** Its name and version. */
  readonly product: string;
  /** The page in the window. */
  readonly pageId: string;
  readonly ended: Promise<void>;
  /** Lets it write everything down, and ends it by force when that takes too long. */
  close(): Promise<void>;
}

/** Opens the window. Fails with a sentence for the person. */
export async function startBrowser(start: BrowserStart): Promise<Browser> {
  for (let tries = 1; ; tries++) {
    await freeProfile(start.profile);
    prepareProfile(start.profile, start.usualZoom);
    const child = launch(start);
    // Another kind of browser opens some window of its own and never answers.
    const patience = setTimeout(child.close, STARTING_LASTS_MS);
    try {
      return await meet(child);
    } catch (problem) {
      await child.close();
      // A browser that an earlier start left behind may just be coming up: then the new one passes its window on to it.
      const hasPassedOn = problem instanceof BrowserGone && child.exitCode() === 0;
      if (hasPassedOn && tries < MOST_TRIES) continue;
      throw problem instanceof BrowserGone ? new Error(`${start.program} did not start.`) : problem;
    } finally {
      clearTimeout(patience);
    }
  }
}

function launch(start: BrowserStart) {
  const child = spawn(start.program, argumentsOf(start), {
    stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
    env: environmentOf(start.ground),
  });
  const devtools = new DevTools(child.stdio[3] as Writable, child.stdio[4] as Readable);
  const endWithThis = () => child.kill();
  process.once("exit", endWithThis);
  const ended = new Promise<void>((resolve) => {
    const end = () => {
      process.off("exit", endWithThis);
      resolve();
    };
    child.once("exit", end);
    child.once("error", end);
  });
  const close = async () => {
    const force = setTimeout(() => child.kill("SIGKILL"), CLOSING_LASTS_MS);
    devtools.send("Browser.close", {}).catch(() => {});
    await ended;
    clearTimeout(force);
  };
  return { devtools, ended, close, exitCode: () => child.exitCode };
}

async function meet({ devtools, ended, close }: ReturnType<typeof launch>): Promise<Browser> {
  const [pageId, { product }] = await Promise.all([firstPage(devtools), devtools.send("Browser.getVersion", {})]);
  const version = Number(/\/(\d+)/.exec(product)?.[1] ?? 0);
  if (version < OLDEST_VERSION) {
    throw new Error(`${product} is too old for Orvane, which needs version ${OLDEST_VERSION} or later.`);
  }
  return { devtools, product, pageId, ended, close };
}

/**
 * The browser remembers where this window was, and brings it back there at once: under its address, without what stands
 * behind the `#`. A dot in the address would hide that place from the next start.
 */
function argumentsOf({ profile, title, ground }: BrowserStart): string[] {
  const show = "document['documentElement']['style']['background']=location['hash']";
  return [
    `--app=data:text/html,<title>${title}</title><script>${show}</script>${ground.color}`,
    `--user-data-dir=${profile}`,
    `--class=${title.split(" ")[0]?.toLowerCase()}`,
    ...SWITCHES,
    // The browser refuses to sandbox pages for root; the second switch keeps its warning out of the window.
    ...(process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : []),
  ];
}

/** On Linux the desktop's theme decides what a window shows before its first frame. */
function environmentOf(ground: Ground): NodeJS.ProcessEnv {
  return ground.isDark ? { GTK_THEME: "Adwaita:dark", ...process.env } : process.env;
}

function firstPage(devtools: DevTools): Promise<string> {
  return new Promise((resolve, reject) => {
    const stop = devtools.on("Target.targetCreated", ({ targetInfo }) => {
      if (targetInfo.type !== "page") return;
      stop();
      resolve(targetInfo.targetId);
    });
    devtools.send("Target.setDiscoverTargets", { discover: true }).catch(reject);
  });
}
