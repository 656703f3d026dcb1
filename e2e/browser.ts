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

/** Launches a headless browser with an empty profile, in which no context shows the welcome. The caller must close it. */
export async function launchBrowser(): Promise<Browser> {
  const browser = await chromium.launch(launchOptions());
  const newContext = browser.newContext.bind(browser);
  browser.newContext = async (options) => {
    const context = await newContext(options);
    await context.addInitScript(passWelcome);
    return context;
  };
  return browser;
}

/**
 * Marks the welcome flow as seen, because it would cover the app after each first sign-in. Runs in the page, before its
 * scripts or at the latest before the sign-in.
 */
export function passWelcome(): void {
  if (location.protocol === "http:") localStorage.setItem("vym-email-gate", "submitted");
}

/** Launches a headless browser whose storage persists in the folder `profile`. The caller must close it. */
export async function launchWithProfile(profile: string): Promise<BrowserContext> {
  const context = await chromium.launchPersistentContext(profile, launchOptions());
  await context.addInitScript(passWelcome);
  return context;
}

function launchOptions() {
  return { executablePath: findBrowser() ?? "chromium", args: [`--disable-features=${FEATURES_OFF.join(",")}`] };
}
