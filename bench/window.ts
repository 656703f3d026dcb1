import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Readable, Writable } from "node:stream";
import { canShowWindows, openDisplay } from "../e2e/display";
import { findBrowser } from "../scripts/browser.mjs";
import { build } from "../scripts/build.mjs";
import { projectFolder } from "../scripts/set-up.mjs";
import { APP_ORIGIN, showApp } from "../shell/app";
import { type Browser, startBrowser } from "../shell/host/browser";
import { DevTools } from "../shell/host/devtools";
import type { SessionBus } from "../shell/host/linux/session-bus";
import { createUpdater } from "../shell/updates/start-updater";
import { WindowStateStore } from "../shell/window/window-state-store";
import type { Benchmark } from "./benchmark";

const RUNS = 5;

/** An empty list if there is no display, because these benchmarks measure a real window. */
export const benchmarks: readonly Benchmark[] = canShowWindows
  ? [
      {
        name: "window: from its start to the app's first painted frame, against an empty page in the same browser",
        limit: 1.2,
        async measure() {
          await build();
          const display = await openDisplay();
          Object.assign(process.env, display.environment);
          const data = mkdtempSync(join(tmpdir(), "orvane-bench-"));
          const ours: number[] = [];
          const empty: number[] = [];
          // Discard the first start of our window and of the empty one, because it also creates the browser profile.
          for (let run = 0; run <= RUNS; run++) {
            ours.push(await timeAppWindow(data));
            empty.push(await timeEmptyWindow(join(data, "empty")));
          }
          for (const name of Object.keys(display.environment)) delete process.env[name];
          display.stop();
          rmSync(data, { recursive: true, force: true });
          // Take the fastest runs: other processes can only add time.
          return Math.min(...ours.slice(1)) / Math.min(...empty.slice(1));
        },
      },
    ]
  : [];

async function timeAppWindow(data: string): Promise<number> {
  const { browser, time } = await openAppWindow(data, undefined);
  await browser.close();
  return time;
}

/** Opens the app's window and measures the time to its first painted frame, in milliseconds. */
export async function openAppWindow(
  data: string,
  bus: SessionBus | undefined,
): Promise<{ readonly browser: Browser; readonly time: number }> {
  const startedAt = performance.now();
  const windowState = new WindowStateStore(data);
  const { background, defaultZoom } = windowState;
  const program = findBrowser() ?? "chromium";
  const browser = await startBrowser({
    program,
    profile: join(data, "browser"),
    title: "Orvane",
    background,
    defaultZoom,
    cookieHost: "127.0.0.1",
    ownOrigins: [APP_ORIGIN],
  });
  const options = { data, page: join(projectFolder, "dist/page"), browser: program, startOptions: [] };
  const instance = { onCommandLine() {}, stopReceiving() {}, release() {} };
  await showApp({
    browser,
    bus,
    windowState,
    instance,
    parameters: [],
    settings: Promise.resolve({}),
    options,
    updater: createUpdater(options, Promise.resolve({}), () => {}),
    quit() {},
    restart() {},
    beforeQuit() {},
  });
  await waitForPaint(browser.devtools, browser.pageId, "performance.getEntriesByName('first-paint').length > 0");
  return { browser, time: performance.now() - startedAt };
}

async function timeEmptyWindow(profile: string): Promise<number> {
  const startedAt = performance.now();
  const asRoot = process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : [];
  const switches = ["--app=about:blank", "--remote-debugging-pipe", "--no-first-run", `--user-data-dir=${profile}`];
  const child = spawn(findBrowser() ?? "chromium", [...switches, ...asRoot], {
    stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
  });
  const devtools = new DevTools(child.stdio[3] as Writable, child.stdio[4] as Readable);
  const pageId = await new Promise<string>((resolve) => {
    devtools.on("Target.targetCreated", ({ targetInfo }) => targetInfo.type === "page" && resolve(targetInfo.targetId));
    devtools.send("Target.setDiscoverTargets", { discover: true });
  });
  await waitForPaint(devtools, pageId, "true");
  const time = performance.now() - startedAt;
  await devtools.send("Browser.close", {}).catch(() => {});
  await new Promise((resolve) => (child.exitCode === null ? child.once("exit", resolve) : resolve(0)));
  return time;
}

/** Waits until the condition is true in the page and the next frame has been painted. */
export async function waitForPaint(devtools: DevTools, pageId: string, condition: string): Promise<void> {
  const { sessionId } = await devtools.send("Target.attachToTarget", { targetId: pageId, flatten: true });
  const expression = `new Promise((resolve) => {
    const look = () => (${condition} ? requestAnimationFrame(() => resolve(true)) : requestAnimationFrame(look));
    requestAnimationFrame(look);
  })`;
  for (;;) {
    const params = { expression, awaitPromise: true, returnByValue: true };
    const response = await devtools.send("Runtime.evaluate", params, sessionId).catch(() => undefined);
    if (response?.result.value === true) return;
  }
}
