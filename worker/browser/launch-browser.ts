import { mkdir, rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { writeFileAtomically } from "@shared/files/atomic-write";
import { readTextIfExists } from "@shared/files/read-text";
import { isRecord } from "@shared/values/is-record";
import { tryParseJson } from "@shared/values/try-parse-json";
import type { BrowserContext } from "playwright-core";
import type { ToolContext } from "../tools/tool";
import { findBrowser } from "./installed-browser";

/**
 * Playwright's default switches that must be omitted, because this browser is not used for tests. They replace the
 * system's keyring, which must encrypt the user's cookies. They mark the browser as automated, which makes many sites
 * reject a sign-in. They also disable the popup blocker, so that a page could open any number of tabs.
 */
const TEST_SWITCHES = [
  "--password-store=basic",
  "--use-mock-keychain",
  "--enable-automation",
  "--disable-popup-blocking",
];

/**
 * The features to disable. Browsers honour only one such switch, so the list repeats those that Playwright disables to
 * track navigations.
 */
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

/** Whether a display is available. Without one, the browser runs headless. */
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
  // Remove lock files that a crash left behind: the browser does not start if they name a computer with another host
  // name. No other process uses the profile, because a new worker first ends leftover programs.
  for (const name of ["SingletonLock", "SingletonSocket", "SingletonCookie"])
    await rm(join(profile, name), { force: true });
  // Remove the last session, because `--restore-last-session` would open its tabs.
  await rm(join(profile, "Default", "Sessions"), { recursive: true, force: true });
  await setPreferences(profile);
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
      // Keeps session cookies, which many sites use for sign-ins. By default, the browser deletes them when it starts.
      "--restore-last-session",
      `--disable-features=${FEATURES_OFF.join(",")}`,
      ...(isRoot ? ["--test-type"] : []),
    ],
    env: omitUndefined(environment()),
    viewport: isVisible ? null : { width: 1280, height: 800 },
    // Use the appearance settings of the user's system.
    ...{ colorScheme: null, reducedMotion: null, forcedColors: null, contrast: null },
    // The worker closes its browsers itself.
    ...{ handleSIGINT: false, handleSIGTERM: false, handleSIGHUP: false },
  });
}

/** Changes the preferences of a profile, which the browser reads when it starts. */
async function setPreferences(profile: string): Promise<void> {
  const file = join(profile, "Default", "Preferences");
  const saved = tryParseJson(readTextIfExists(file) ?? "");
  const preferences = isRecord(saved) ? saved : {};
  // Download PDF files instead of showing them: under Playwright, the browser's PDF viewer stays blank, so bots could
  // neither read nor save them.
  const plugins = { ...(isRecord(preferences.plugins) && preferences.plugins), always_open_pdf_externally: true };
  // Keep session cookies also when the user closes the last window. `--restore-last-session` alone does not.
  const session = { ...(isRecord(preferences.session) && preferences.session), restore_on_startup: 1 };
  await mkdir(dirname(file), { recursive: true, mode: 0o700 });
  writeFileAtomically(file, JSON.stringify({ ...preferences, plugins, session }));
}

function omitUndefined(environment: NodeJS.ProcessEnv): Record<string, string> {
  return Object.fromEntries(
    Object.entries(environment).flatMap(([name, value]) => (value === undefined ? [] : [[name, value]])),
  );
}
