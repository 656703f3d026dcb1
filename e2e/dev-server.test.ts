import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { signInWithCode } from "./app";
import { launchBrowser } from "./browser";
import { makeBotSay } from "./conversation";
import { runScript } from "./script";

test("npm run dev serves a working app with hot reloading, and stops its platform on exit", async () => {
  const data = mkdtempSync(join(tmpdir(), "orvane-dev-"));
  onTestFinished(() => rmSync(data, { recursive: true, force: true }));
  const dev = runScript("dev", ["--port", "0", "--data", data]);
  onTestFinished(dev.stop);
  const address = await dev.waitUntilReady();
  const [, email = "", outbox = ""] = /sign in as (\S+), mail: (\S+)\)/.exec(dev.output()) ?? [];
  const browser = await launchBrowser();
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  await page.goto(address, { timeout: 90_000 });

  await signInWithCode(page, email, outbox);
  await makeBotSay(page, "Served by Vite");
  // React's fast refresh installs this hook; it is missing if the build left NODE_ENV at "production".
  expect(await page.evaluate(() => "$RefreshReg$" in window)).toBe(true);

  await dev.stop();
  await expect(fetch(outbox)).rejects.toThrow();
});
