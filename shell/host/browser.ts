import { type BrowserProcess, launchBrowser } from "./browser-process";
import { type ProfileSettings, prepareProfile, unlockProfile } from "./browser-profile";
import { BrowserGone, type DevTools } from "./devtools";

/** The first browser version that supports all the CSS that the page uses. */
const OLDEST_VERSION = 123;

const START_TIMEOUT_MS = 60_000;
const MAX_ATTEMPTS = 3;

const SWITCHES = [
  "--hide-crash-restore-bubble",
  // Without this, the browser would slow down the timers of the hidden code view, which must stay connected to its
  // daemon.
  "--disable-background-timer-throttling",
  // Needed to load our own extension, which sets the page's zoom. The profile has no other extensions.
  "--enable-unsafe-extension-debugging",
  // An app window has no address bar, and preloading the address bar's popups doubles the processor time of a start.
  // The hang watcher regularly wakes every process to write reports that nobody reads.
  "--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup,EnableHangWatcher",
  // Lets the page prevent its frames from taking the focus without a click, which would redirect what the user types.
  "--enable-features=BlockingFocusWithoutUserActivation",
];

export interface BrowserStart extends ProfileSettings {
  readonly program: string;
  /** The profile folder; no other browser may use it. */
  readonly profile: string;
  readonly title: string;
  /** The background shown until the page has loaded. */
  readonly background: Background;
}

export interface Background {
  readonly color: string;
  readonly isDark: boolean;
}

/** The browser process of the app, and the DevTools target of its only window, which has no toolbars. */
export interface Browser {
  readonly devtools: DevTools;
  /** The process id that the system reports for all windows of the app. */
  readonly pid: number | undefined;
  /** The browser's name and version. */
  readonly product: string;
  /** The DevTools target id of the window's page. */
  readonly pageId: string;
  readonly ended: Promise<void>;
  /** Closes the browser gracefully, so that it saves its state, and kills it after a timeout. */
  close(): Promise<void>;
}

/** Starts the browser and opens its window. Error messages are meant for the user. */
export async function startBrowser(start: BrowserStart): Promise<Browser> {
  for (let attempt = 1; ; attempt++) {
    await unlockProfile(start.profile);
    prepareProfile(start.profile, start);
    const child = launchBrowser(start.program, {
      profile: start.profile,
      switches: switchesFor(start),
      environment: environmentOf(start.background),
    });
    // An unsupported browser opens a window but never responds on the pipe.
    const timeout = setTimeout(child.close, START_TIMEOUT_MS);
    try {
      return await handshake(child);
    } catch (error) {
      await child.close();
      // If a leftover browser from an earlier run is still starting, the new one hands its window to it and exits.
      const hasPassedOn = error instanceof BrowserGone && child.exitCode() === 0;
      if (hasPassedOn && attempt < MAX_ATTEMPTS) continue;
      throw error instanceof BrowserGone ? new Error(`${start.program} did not start.`) : error;
    } finally {
      clearTimeout(timeout);
    }
  }
}

async function handshake({ devtools, pid, ended, close }: BrowserProcess): Promise<Browser> {
  const [pageId, { product }] = await Promise.all([firstPage(devtools), devtools.send("Browser.getVersion", {})]);
  const version = Number(/\/(\d+)/.exec(product)?.[1] ?? 0);
  if (version < OLDEST_VERSION) {
    throw new Error(`${product} is too old for Orvane, which needs version ${OLDEST_VERSION} or later.`);
  }
  return { devtools, pid, product, pageId, ended, close };
}

/**
 * Passes the markup of the first page as the query of a `data:` URL. Until the page has a title, the browser shows the
 * URL's path as the window's title, which must not contain the markup. The browser also stores the window's position
 * under that path.
 */
function switchesFor({ title, background }: BrowserStart): string[] {
  // Set the background without JavaScript, which the browser profile blocks on data: URLs.
  const body = `<body style=color:transparent;background:${encodeURIComponent(background.color)}>`;
  return [
    `--app=data:text/html,?<title>${title}</title>${body}`,
    `--class=${title.split(" ")[0]?.toLowerCase()}`,
    ...SWITCHES,
  ];
}

/** On Linux the GTK theme sets the window's colour before the first paint. */
function environmentOf(background: Background): NodeJS.ProcessEnv {
  return background.isDark ? { GTK_THEME: "Adwaita:dark", ...process.env } : process.env;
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
