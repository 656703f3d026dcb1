import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Frame, Page } from "playwright-core";
import type { Desktop, DesktopApp } from "./desktop";

export const CODE_ORIGIN = "http://orvane-ide.localhost";

/** Returns the address and outbox that the local platform printed at start. */
export async function platformOf(app: DesktopApp): Promise<{ email: string; outbox: string }> {
  const [, email = "", outbox = ""] = await waitForValue(() => /sign in as (\S+), mail: (\S+)\)/.exec(app.output()));
  return { email, outbox };
}

/** Chooses Code in the menu, and waits until clicks go to its page. */
export async function chooseCodeMode(page: Page): Promise<void> {
  await page.getByRole("button", { name: /^Orvane\. Switch/ }).click();
  await page.getByRole("menuitemradio", { name: /^Code/ }).click();
  await waitUntilCodeIs("visible", page);
}

/** Presses the key for "Back to Orvane", and waits until clicks go to Orvane's page again. */
export async function leaveCodeMode(page: Page): Promise<void> {
  await waitUntilCodeIs("visible", page);
  await page.keyboard.press("Control+Shift+M");
  await waitUntilCodeIs("hidden", page);
}

async function waitUntilCodeIs(state: "visible" | "hidden", page: Page): Promise<void> {
  await waitForValue(async () => (await isCodeVisible(page)) === (state === "visible") || undefined);
  await page.screenshot(); // The browser sends clicks to the page that it painted last, so let it paint the new one.
}

/** Waits for the iframe of the code page. Call this again after the main page has reloaded. */
export function codeFrame(page: Page): Promise<Frame> {
  return waitForValue(async () => {
    // Playwright does not know the URL of a frame that loaded before it connected.
    for (const frame of page.frames())
      if (await frame.evaluate(() => "orvaneHost" in window).catch(() => false)) return frame;
    return undefined;
  });
}

/** Returns undefined while the page is loading. */
export function isCodeVisible(page: Page): Promise<boolean | undefined> {
  return page.evaluate(() => window.vyr?.code?.isVisible()).catch(() => undefined);
}

/** Returns the process id of the running daemon, if there is one. */
export function daemonPid({ data }: Desktop): number | undefined {
  const file = join(data, "code", "daemon.json");
  return existsSync(file) ? JSON.parse(readFileSync(file, "utf8")).pid : undefined;
}

async function waitForValue<Value>(find: () => Promise<Value | undefined> | Value | null): Promise<Value> {
  for (;;) {
    const found = await find();
    if (found) return found;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
}
