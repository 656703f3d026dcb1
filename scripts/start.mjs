import { fork, spawn } from "node:child_process";
import { homedir } from "node:os";
import { join, resolve } from "node:path";
import { parseArgs } from "node:util";
import { build } from "./build.mjs";
import { giveUp, needBrowser, projectFolder, setUp } from "./set-up.mjs";

/** Always the same, so that the browser keeps what it stored for the page's address. */
const USUAL_PORT = "4870";

const USAGE = `npm start -- [options]
  --web        only serve the page; open no window
  --port N     the port (0: any free one; without it always ${USUAL_PORT})
  --data DIR   the folder that holds everything
  --faults     let tests switch on faults, and show the page /primitives`;

const options = readOptions();
setUp();
await build();

const platform = fork(join(projectFolder, "dist/platform/main.js"), platformArguments(), {
  stdio: ["ignore", "inherit", "inherit", "ipc"],
});
platform.once("message", (/** @type {Started} */ started) => {
  if (started.kind === "failed") return giveUp(failure(started.reason));
  if (started.kind === "taken") console.log(`Orvane already runs with this data folder: ${started.pageAddress}`);
  else {
    const { pageAddress, email, outbox } = started;
    console.log(`Orvane is ready: ${pageAddress} (sign in as ${email}, mail: ${outbox})`);
  }
  if (!options.web && hasDisplay()) openWindow(started.pageAddress);
});
platform.once("exit", (code) => process.exit(code ?? 0));

// The platform ends what runs on it; this waits for that.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => platform.kill("SIGTERM"));

/**
 * What the platform reports once.
 * @typedef {{ kind: "ready", pageAddress: string, email: string, outbox: string }
 *   | { kind: "taken", pageAddress: string } | { kind: "failed", reason: string }} Started
 */

function readOptions() {
  try {
    const { values } = parseArgs({
      options: {
        web: { type: "boolean", default: false },
        port: { type: "string", default: USUAL_PORT },
        data: { type: "string", default: usualDataFolder() },
        faults: { type: "boolean", default: false },
        help: { type: "boolean", default: false },
      },
    });
    if (values.help) {
      console.log(USAGE);
      process.exit(0);
    }
    const port = Number(values.port);
    if (!Number.isInteger(port) || port < 0 || port > 65535) return giveUp(`${values.port} is no port.\n${USAGE}`);
    return { ...values, data: resolve(values.data) };
  } catch (problem) {
    return giveUp(`${problem instanceof Error ? problem.message : problem}\n${USAGE}`);
  }
}

function usualDataFolder() {
  if (process.platform === "darwin") return join(homedir(), "Library/Application Support/Orvane");
  if (process.platform === "win32") return join(process.env.APPDATA ?? homedir(), "Orvane");
  return join(process.env.XDG_DATA_HOME || join(homedir(), ".local/share"), "orvane");
}

function platformArguments() {
  const page = join(projectFolder, "dist/page");
  return ["--port", options.port, "--data", options.data, "--page", page, ...(options.faults ? ["--faults"] : [])];
}

function failure(/** @type {string} */ reason) {
  if (reason !== "port-taken") return `Orvane could not start: ${reason}`;
  return `Port ${options.port} is in use by another program. Choose another: npm start -- --port N`;
}

function hasDisplay() {
  return process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

/** Shows the app in a window of its own. Closing it ends the app. */
function openWindow(/** @type {string} */ address) {
  const browser = needBrowser();
  if (!browser) {
    console.log("No Chromium-family browser was found, so open that address in your browser.");
    return;
  }
  const isRoot = process.getuid?.() === 0;
  const window = spawn(
    browser,
    [
      `--app=${address}`,
      `--user-data-dir=${join(options.data, "browser")}`,
      "--no-first-run",
      "--no-default-browser-check",
      ...(isRoot ? ["--no-sandbox", "--test-type"] : []),
    ],
    { stdio: "ignore" },
  );
  window.once("exit", () => platform.kill("SIGTERM"));
  process.once("exit", () => window.kill());
}
