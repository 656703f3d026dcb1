import { type Browser, type BrowserContext, chromium } from "playwright-core";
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
  // These would contact external servers.
  "AimEnabled",
  "MediaRouter",
  "NetworkTimeServiceQuerying",
  "OptimizationHints",
  "PreconnectToSearch",
];

/** Generous, for busy machines: only an action that fails waits this long. */
export const ACTION_TIMEOUT_MS = 60_000;

/** Launches a headless browser with an empty profile. The caller must close it. */
export async function launchBrowser(): Promise<Browser> {
  const browser = await chromium.launch(launchOptions());
  return browser.on("context", (context) => context.setDefaultTimeout(ACTION_TIMEOUT_MS));
}

/** Launches a headless browser whose storage persists in the folder `profile`. The caller must close it. */
export async function launchWithProfile(profile: string): Promise<BrowserContext> {
  const context = await chromium.launchPersistentContext(profile, launchOptions());
  context.setDefaultTimeout(ACTION_TIMEOUT_MS);
  return context;
}

function launchOptions() {
  return { executablePath: findBrowser() ?? "chromium", args: [`--disable-features=${FEATURES_OFF.join(",")}`] };
}
