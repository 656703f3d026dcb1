import { fork } from "node:child_process";
import { homedir } from "node:os";
import { join, resolve } from "node:path";
import { parseArgs } from "node:util";
import { build } from "./build.mjs";
import { giveUp, needBrowser, projectFolder, setUp } from "./set-up.mjs";

/** Always the same, so that the browser keeps what it stored for the page's address. */
const USUAL_PORT = "4870";

const PAGE = join(projectFolder, "dist/page");

const USAGE = `npm start -- [options] [link]
  --web        only serve the page; open no window
  --port N     the port (0: any free one; without it always ${USUAL_PORT})
  --data DIR   the folder that holds everything
  --faults     let tests switch on faults, and show the page /gallery
  link         what the app shows first, like orvanebot://thread/ID`;

const options = readOptions();
setUp();
await build();

/** @type {import("node:child_process").ChildProcess | undefined} */
let window;
/** @type {import("node:child_process").ChildProcess | undefined} */
let platform;

/** Whether this start only waits for its programs to end. */
let isEnding = false;
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, end);
// A signal to npm alone ends npm and not this: once nobody is left who started the app, it ends too.
const startedBy = process.ppid;
if (process.env.npm_lifecycle_event === "start") {
  const watch = setInterval(() => {
    if (process.ppid === startedBy) return;
    clearInterval(watch);
    end();
  }, 500);
  watch.unref();
}

if (options.web || !hasDisplay()) startPlatform();
else {
  const browser = needBrowser();
  if (browser) openWindow(browser);
  else {
    const named = process.env.ORVANE_BROWSER;
    sayWithoutWindow(
      named ? `ORVANE_BROWSER names ${named}, which is not there.` : "No Chromium-family browser was found.",
    );
    startPlatform();
  }
}

function readOptions() {
  try {
    const { values, positionals } = parseArgs({
      options: {
        web: { type: "boolean", default: false },
        port: { type: "string", default: USUAL_PORT },
        data: { type: "string", default: usualDataFolder() },
        faults: { type: "boolean", default: false },
        help: { type: "boolean", default: false },
      },
      allowPositionals: true,
    });
    if (values.help) {
      console.log(USAGE);
      process.exit(0);
    }
    const port = Number(values.port);
    if (!Number.isInteger(port) || port < 0 || port > 65535) return giveUp(`${values.port} is no port.\n${USAGE}`);
    return { ...values, data: resolve(values.data), links: positionals };
  } catch (problem) {
    return giveUp(`${problem instanceof Error ? problem.message : problem}\n${USAGE}`);
  }
}

function usualDataFolder() {
  if (process.platform === "darwin") return join(homedir(), "Library/Application Support/Orvane");
  if (process.platform === "win32") return join(process.env.APPDATA ?? homedir(), "Orvane");
  return join(process.env.XDG_DATA_HOME || join(homedir(), ".local/share"), "orvane");
}

function hasDisplay() {
  return process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

/**
 * What the window reports: that it is the only one for this data folder, that another one has taken over what this one
 * was asked, or that there will be none.
 * @typedef {{ kind: "first" } | { kind: "handed-over" } | { kind: "no-window", reason: string }} WindowReport
 */

/** Opens the window, which starts its browser while the platform starts. Closing it ends the app. */
function openWindow(/** @type {string} */ browser) {
  window = run("shell", ["--data", options.data, "--page", PAGE, "--browser", browser, "--", ...options.links]);
  let isWanted = true;
  window.on("message", (/** @type {WindowReport} */ report) => {
    if (isEnding) return;
    if (report.kind === "first") return startPlatform();
    if (report.kind === "handed-over") return console.log("Orvane already runs. Its window is in front now.");
    isWanted = false;
    sayWithoutWindow(report.reason);
    if (!platform) startPlatform();
  });
  window.once("exit", () => {
    window = undefined;
    if (isWanted || isEnding) platform?.kill("SIGTERM");
    if (!platform) process.exit();
  });
}

/** The window ends first, since its page may still have something to save. */
function end() {
  isEnding = true;
  (window ?? platform)?.kill("SIGTERM");
}

function sayWithoutWindow(/** @type {string} */ reason) {
  console.log(`No window: ${reason}\nOnce Orvane is ready, open its address in your browser.`);
}

/**
 * What the platform reports once.
 * @typedef {{ kind: "ready", pageAddress: string, settings: object, email: string, outbox: string }
 *   | { kind: "taken", pageAddress: string, settings: object } | { kind: "failed", reason: string }} PlatformReport
 */

function startPlatform() {
  const faults = options.faults ? ["--faults"] : [];
  platform = run("platform", ["--port", options.port, "--data", options.data, "--page", PAGE, ...faults]);
  let isOwn = true;
  platform.once("message", (/** @type {PlatformReport} */ report) => {
    if (report.kind === "failed") return giveUp(failure(report.reason));
    isOwn = report.kind === "ready";
    if (report.kind === "taken") console.log(`Orvane already runs with this data folder: ${report.pageAddress}`);
    else {
      const { pageAddress, email, outbox } = report;
      console.log(`Orvane is ready: ${pageAddress} (sign in as ${email}, mail: ${outbox})`);
    }
    window?.send(report.settings);
  });
  platform.once("exit", (code) => {
    platform = undefined;
    process.exitCode = code ?? 0;
    if (!window) process.exit();
    if (isOwn) window.kill("SIGTERM");
  });
}

function failure(/** @type {string} */ reason) {
  if (reason !== "port-taken") return `Orvane could not start: ${reason}`;
  return `Port ${options.port} is in use by another program. Choose another: npm start -- --port N`;
}

/** Starts a built program apart from this terminal, so that Ctrl+C reaches it only from here and in order. */
function run(/** @type {string} */ name, /** @type {string[]} */ parameters) {
  return fork(join(projectFolder, "dist", name, "main.js"), parameters, {
    stdio: ["ignore", "inherit", "inherit", "ipc"],
    detached: process.platform !== "win32",
  });
}
