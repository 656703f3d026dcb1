import { setTimeout } from "node:timers/promises";
import { type Browser, type BrowserContext, chromium, type Page } from "playwright-core";
import { findBrowser } from "../scripts/browser.mjs";

/**
 * The browser honours only one `--disable-features` flag, so this list repeats the features that Playwright disables.
 */
const FEATURES_OFF = [
  // With this feature each reload replaces the page's frame. A background tab can crash during the swap, when
  // Playwright's emulated focus is removed from the old document.
  "RenderDocument",
  // Disabled by Playwright so that it can track navigations.
  "AvoidUnnecessaryBeforeUnloadCheckSync",
  "AvoidCorsURLLoaderRestartOnRedirect",
  "DestroyProfileOnBrowserClose",
  "HttpsFirstBalancedModeAutoEnable",
  "HttpsUpgrades",
  "PaintHolding",
  "SuppressFullscreenFromUnfocusedView",
  "ThirdPartyStoragePartitioning",
  // Preloading the address bar's popups doubles the processor time of a start.
  "WebUIOmniboxPopup",
  "WebUIOmniboxAimPopup",
  // These features contact external servers.
  "AimEnabled",
  "MediaRouter",
  "NetworkTimeServiceQuerying",
  "OptimizationHints",
  "PreconnectToSearch",
];

/** The timeout of an action. It is long for busy machines, and only reached when a test fails. */
const ACTION_TIMEOUT_MS = 60_000;

/** The factor by which pages are slowed down, to reveal tests and screens that depend on speed. */
const SLOW_PAGE = Number(process.env.SLOW_PAGE ?? 1);

/**
 * The longest delay of each response in milliseconds, to reveal tests and screens that depend on the order of
 * responses.
 */
const SLOW_ANSWERS = Number(process.env.SLOW_ANSWERS ?? 0);

/** The delay of each Playwright action in milliseconds, to reveal problems that fast tests never hit. */
export const SLOW_TEST = Number(process.env.SLOW_TEST ?? 0);

/** The open browser contexts of this test file. */
export const contexts = new Set<BrowserContext>();

/** Launches a headless browser with an empty profile. The caller must close it. */
export async function launchBrowser(switches: readonly string[] = []): Promise<Browser> {
  const { args, ...options } = launchOptions();
  const browser = await chromium.launch({ ...options, args: [...args, ...switches] });
  return browser.on("context", prepareContext);
}

/** Launches a headless browser whose storage persists in the folder `profile`. The caller must close it. */
export async function launchWithProfile(profile: string): Promise<BrowserContext> {
  const context = await chromium.launchPersistentContext(profile, launchOptions());
  prepareContext(context);
  return context;
}

function launchOptions() {
  // The desktop window's browser has this feature enabled, so the tests' browser needs it too.
  const args = [`--disable-features=${FEATURES_OFF.join(",")}`, "--enable-features=BlockingFocusWithoutUserActivation"];
  return { executablePath: findBrowser() ?? "chromium", args, slowMo: SLOW_TEST };
}

/** Registers a context, and sets its timeout and the speed of its pages. */
export function prepareContext(context: BrowserContext): void {
  context.setDefaultTimeout(ACTION_TIMEOUT_MS);
  contexts.add(context);
  context.on("close", () => contexts.delete(context));
  if (SLOW_ANSWERS > 0) {
    void context.route(/\/(assets|v1)\//, async (route) => {
      await setTimeout(Math.random() * SLOW_ANSWERS);
      // A route fails if its page has closed.
      await route.continue().catch(() => undefined);
    });
  }
  if (SLOW_PAGE === 1) return;
  context.pages().forEach(slowDown);
  context.on("page", slowDown);
}

/** Slows a page down, including the documents that it navigates to. */
async function slowDown(page: Page): Promise<void> {
  try {
    const session = await page.context().newCDPSession(page);
    await session.send("Emulation.setCPUThrottlingRate", { rate: SLOW_PAGE });
  } catch {
    // Ignore the error: the page has closed.
  }
}
