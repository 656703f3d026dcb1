import { type Browser, chromium } from "playwright-core";
import { findBrowser } from "../scripts/browser.mjs";

/** The browser heeds one such list only, so this one repeats what the driver needs of its own. */
const FEATURES_OFF = [
  // With it each reload swaps the page's frame. A driven tab that lies behind another one can crash in that swap, when
  // the driver's pretended focus is taken from a document that is gone.
  "RenderDocument",
  // What the driver needs to follow a navigation.
  "AvoidUnnecessaryBeforeUnloadCheckSync",
  "AvoidCorsURLLoaderRestartOnRedirect",
  "DestroyProfileOnBrowserClose",
  "HttpsFirstBalancedModeAutoEnable",
  "HttpsUpgrades",
  "PaintHolding",
  "SuppressFullscreenFromUnfocusedView",
  "ThirdPartyStoragePartitioning",
  // What would call out of this computer.
  "AimEnabled",
  "MediaRouter",
  "NetworkTimeServiceQuerying",
  "OptimizationHints",
  "PreconnectToSearch",
];

/** A browser without a window and with nothing stored. Whoever launches it closes it. */
export function launchBrowser(): Promise<Browser> {
  return chromium.launch({
    executablePath: findBrowser() ?? "chromium",
    args: [`--disable-features=${FEATURES_OFF.join(",")}`],
  });
}
