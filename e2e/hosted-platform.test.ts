import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { findPort, signInWithCode } from "./app";
import { launchBrowser } from "./browser";
import { makeBotSay } from "./conversation";
import { openDesktop } from "./desktop";
import { canShowWindows } from "./display";
import { type RunningScript, runScript } from "./script";

// A second local platform, with its own process and data folder, simulates the hosted one.
const folder = mkdtempSync(join(tmpdir(), "orvane-hosted-"));
let platform: RunningScript;
let pagePort: string;
let variables: NodeJS.ProcessEnv;

beforeAll(async () => {
  pagePort = String(await findPort());
  const data = join(folder, "platform");
  const pageAddress = `http://localhost:${pagePort}`;
  platform = runScript("start", ["--web", "--port", "0", "--data", data, "--page-address", pageAddress]);
  await platform.waitUntilReady();
  const settings = JSON.parse(readFileSync(join(data, "in-use.json"), "utf8")).about;
  variables = {
    ORVANE_BACKEND_URL: settings.backendUrl,
    ORVANE_WEB_URL: settings.webUrl,
    ORVANE_AUTH_SERVICE_URL: `${settings.authServiceUrl}/`,
    ORVANE_AUTH_SERVICE_KEY: settings.authServiceKey,
  };
});
afterAll(async () => {
  await platform?.stop();
  rmSync(folder, { recursive: true, force: true });
});

test("in a browser, the app uses the hosted platform and starts no local one", async () => {
  const app = runScript("start", ["--web", "--port", pagePort, "--data", join(folder, "app")], variables);
  onTestFinished(app.stop);
  const browser = await launchBrowser();
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  await page.goto(await app.waitUntilReady());

  await signInAndChat(page, "From the browser");
  expect(readdirSync(folder)).toEqual(["platform"]);
});

test.skipIf(!canShowWindows)("the window uses the hosted platform, with a profile of its own", async () => {
  const subfolder = join("hosted", new URL(variables.ORVANE_BACKEND_URL ?? "").host.replace(":", "_"));
  const desktop = await openDesktop({ variables, subfolder });
  onTestFinished(desktop.stop);
  const app = await desktop.start();

  await signInAndChat(await app.page(), "From the window");
  expect(readdirSync(desktop.data)).toEqual(["hosted"]);
  expect(readdirSync(join(desktop.data, subfolder))).not.toContain("records");
});

test.each([
  { change: { ORVANE_AUTH_SERVICE_KEY: " " }, error: "also needs ORVANE_AUTH_SERVICE_KEY" },
  { change: { ORVANE_WEB_URL: "example.com" }, error: "ORVANE_WEB_URL needs an http(s) URL" },
])("invalid settings stop the start: $error", async ({ change, error }) => {
  const app = runScript("start", ["--web", "--port", "0", "--data", join(folder, "app")], { ...variables, ...change });
  onTestFinished(app.stop);
  expect(await app.exitCode).toBe(1);
  expect(app.output()).toContain(error);
});

async function signInAndChat(page: Page, text: string): Promise<void> {
  const [, outbox = ""] = /mail: (\S+)\)/.exec(platform.output()) ?? [];
  await signInWithCode(page, "alex@orvane.local", outbox);
  await makeBotSay(page, text);
}
