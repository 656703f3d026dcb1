import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import type { Browser } from "./browser";

const START_TIMEOUT_MS = 10_000;

const MANIFEST = {
  manifest_version: 3,
  name: "Orvane zoom",
  version: "1",
  background: { service_worker: "worker.js" },
};

/** Evaluates to the id of the app's tab, which is the lowest: dialogs and pop-outs open later. */
const FIRST_TAB = "chrome.tabs.query({}).then((tabs) => Math.min(...tabs.map(({ id }) => id)))";

/**
 * Loads an extension of our own that sets the zoom of the app's page, and returns the function that does so. The
 * browser has no other interface for its real page zoom, which also changes the page's `devicePixelRatio`.
 */
export async function loadPageZoom(browser: Browser, folder: string): Promise<(factor: number) => Promise<void>> {
  const { devtools } = browser;
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, "manifest.json"), JSON.stringify(MANIFEST));
  writeFileSync(join(folder, "worker.js"), "");
  const started = new Promise<string>((resolve) => {
    const stop = devtools.on("Target.targetCreated", ({ targetInfo }) => {
      if (targetInfo.type !== "service_worker" || !targetInfo.url.startsWith("chrome-extension://")) return;
      stop();
      resolve(targetInfo.targetId);
    });
  });
  await devtools.send("Extensions.loadUnpacked", { path: folder });
  // Stay attached, so that the browser does not terminate the idle worker.
  const { sessionId } = await devtools.send("Target.attachToTarget", { targetId: await started, flatten: true });
  const run = (expression: string) =>
    devtools.send("Runtime.evaluate", { expression, awaitPromise: true, returnByValue: true }, sessionId);
  const tab = await firstTab();
  return async (factor) => {
    await run(`chrome.tabs.setZoom(${tab}, ${factor})`);
  };

  /**
   * Returns the id of the app's tab. Retries, because the extension APIs become available shortly after the worker
   * starts.
   */
  async function firstTab(): Promise<number> {
    const until = Date.now() + START_TIMEOUT_MS;
    while (Date.now() < until) {
      const { result } = await run(FIRST_TAB);
      if (typeof result.value === "number") return result.value;
      await sleep(50);
    }
    throw new Error("The extension did not start");
  }
}
