import { join } from "node:path";
import { parseArgs } from "node:util";
import { escapeConsoleOutput, ignoreOutputErrors } from "@shared/start/safe-output";
import { z } from "zod";
import { APP_ORIGIN, PRODUCT_NAME, showApp } from "./app";
import { CODE_ORIGIN } from "./code/page-files";
import { startBrowser } from "./host/browser";
import { BrowserGone } from "./host/devtools";
import { SessionBus } from "./host/linux/session-bus";
import { acquireInstance, type Instance } from "./instance/instance";
import { createUpdater, stageUpdateForQuit } from "./updates/start-updater";
import { WindowStateStore } from "./window/window-state-store";

escapeConsoleOutput();
ignoreOutputErrors();

const { values, positionals: parameters } = parseArgs({
  options: {
    data: { type: "string", default: "" },
    page: { type: "string", default: "" },
    browser: { type: "string", default: "" },
    /** The options of the start script, as a JSON list. */
    "start-options": { type: "string", default: "[]" },
    "platform-host": { type: "string", default: "127.0.0.1" },
  },
  allowPositionals: true,
});

const options = { ...values, startOptions: z.array(z.string()).parse(JSON.parse(values["start-options"])) };

/** The platform settings, sent by the parent process. The platform starts in parallel; only the page waits for it. */
const settings = new Promise<object>((resolve) => process.once("message", (message: object) => resolve(message)));

/** Clean-up steps, added during start-up and run in reverse order on quit. */
const cleanups: (() => unknown)[] = [];
let isQuitting = false;
let instance: Instance | undefined;
let installsUpdateOnQuit = (): boolean => false;
process.on("unhandledRejection", (error) => console.error("[orvane] background work failed:", error));
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP", "disconnect"] as const)
  process.on(signal, () => quit({ isTerminated: true }));

const openBus = SessionBus.open();
instance = await acquireInstance(options.data, parameters).catch(failStart);
if (!instance) await reportAndExit({ kind: "handed-over" });
else {
  cleanups.push(() => instance.release());
  await sendToParent({ kind: "first" });

  const updater = createUpdater(options, settings, quit);
  installsUpdateOnQuit = () => updater.updateInstallsOnQuit();
  cleanups.push(async () => {
    const staged = await stageUpdateForQuit(updater, options.data);
    if (staged) await sendToParent({ kind: "update", ...staged });
  });
  const windowState = new WindowStateStore(options.data);
  cleanups.push(() => windowState.writeWindowState());
  const bus = await openBus;
  const browser = await startBrowser({
    program: options.browser,
    profile: join(options.data, "browser"),
    title: PRODUCT_NAME,
    background: windowState.background,
    defaultZoom: windowState.defaultZoom,
    // Allow third-party cookies of the platform: the WebSockets of its previews are authenticated by cookie, and it is
    // on another site than the page.
    cookieHost: options["platform-host"],
    ownOrigins: [APP_ORIGIN, CODE_ORIGIN],
  }).catch(failStart);
  cleanups.push(() => browser.close());
  browser.ended.then(() => quit());

  const beforeQuit = (step: () => unknown) => cleanups.push(step);
  await showApp({
    browser,
    bus,
    windowState,
    instance,
    parameters,
    settings,
    options,
    updater,
    quit,
    restart,
    beforeQuit,
  }).then(
    () => sendToParent({ kind: "shown" }),
    (error) => (error instanceof BrowserGone ? quit() : failStart(error)),
  );
}

async function quit({ isTerminated = false } = {}): Promise<void> {
  if (isQuitting) return;
  isQuitting = true;
  // If a later launch waited for the release, it would start the old version and so prevent the installation. Instead,
  // it hands over its arguments, and the app restarts once the update is installed.
  if (installsUpdateOnQuit() && !isTerminated) instance?.onCommandLine(restart);
  else instance?.stopReceiving();
  await cleanUp();
  process.exit();
}

/** Runs the clean-up steps. A failing step does not prevent the later ones, such as closing the browser. */
async function cleanUp(): Promise<void> {
  for (const end of cleanups.reverse()) {
    try {
      await end();
    } catch (error) {
      console.error("[orvane] a clean-up step failed:", error);
    }
  }
}

async function restart(links: readonly string[]): Promise<void> {
  await sendToParent({ kind: "restart", links });
  await quit();
}

/** Cleans up and reports why the window could not open. The platform stays usable in a plain browser. */
async function failStart(error: Error): Promise<never> {
  if (isQuitting) return new Promise(() => {}); // `quit` is about to exit the process.
  isQuitting = true;
  await cleanUp();
  return reportAndExit({ kind: "no-window", reason: error.message });
}

async function reportAndExit(report: object): Promise<never> {
  await sendToParent(report);
  process.exit();
}

function sendToParent(report: object): Promise<void> {
  return new Promise((resolve) => {
    if (process.send) process.send(report, () => resolve());
    else resolve();
  });
}
