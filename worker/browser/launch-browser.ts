import { mkdir, rm } from "node:fs/promises";
import { join } from "node:path";
import type { BrowserContext } from "playwright-core";
import type { ToolContext } from "../tools/tool";
import { findBrowser } from "./installed-browser";

/**
 * Switches of automated test runs. A browser that people use has to encrypt its cookies with the system's keyring, and
 * many sites refuse a sign-in in a browser that says it is under test.
 */
const TEST_SWITCHES = ["--password-store=basic", "--use-mock-keychain", "--enable-automation"];

/** The browser honours only one such switch, so this one repeats what Playwright disables in order to track navigations. */
const FEATURES_OFF = [
  // A background tab can crash when a reload replaces its frame while Playwright emulates focus.
  "RenderDocument",
  "AvoidUnnecessaryBeforeUnloadCheckSync",
  "DestroyProfileOnBrowserClose",
  "HttpsFirstBalancedModeAutoEnable",
  "HttpsUpgrades",
  "PaintHolding",
  "Translate",
];

/** Whether windows can be shown. Without a display, the browser runs unseen. */
export function hasDisplay(): boolean {
  return process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

/** Starts the installed browser with its own profile folder. It ends with the worker. */
export async function launchBrowser(
  { settings, environment }: Pick<ToolContext, "settings" | "environment">,
  profile: string,
  { isVisible = hasDisplay() } = {},
): Promise<BrowserContext> {
  await mkdir(profile, { recursive: true, mode: 0o700 });
  // Left over after a crash, they keep the browser from starting once the computer has another name. Nothing else uses
  // the profile: a new worker first ends what the last one left running.
  for (const name of ["SingletonLock", "SingletonSocket", "SingletonCookie"])
    await rm(join(profile, name), { force: true });
  const { chromium } = await import("playwright-core");
  // The browser's sandbox does not run as root; `--test-type` hides the warning about disabling it.
  const isRoot = process.getuid?.() === 0;
  return chromium.launchPersistentContext(profile, {
    executablePath: findBrowser(settings.defaults.browser, settings.start?.bundledBrowsers ?? null),
    headless: !isVisible,
    chromiumSandbox: !isRoot,
    ignoreDefaultArgs: TEST_SWITCHES,
    args: [
      "--hide-crash-restore-bubble",
      `--disable-features=${FEATURES_OFF.join(",")}`,
      ...(isRoot ? ["--test-type"] : []),
    ],
    env: definedOnly(environment()),
    viewport: isVisible ? null : { width: 1280, height: 800 },
    // Pages look as the user has set up this computer.
    ...{ colorScheme: null, reducedMotion: null, forcedColors: null, contrast: null },
    // The worker closes its browsers itself.
    ...{ handleSIGINT: false, handleSIGTERM: false, handleSIGHUP: false },
  });
}

function definedOnly(environment: NodeJS.ProcessEnv): Record<string, string> {
  return Object.fromEntries(
    Object.entries(environment).flatMap(([name, value]) => (value === undefined ? [] : [[name, value]])),
  );
}
