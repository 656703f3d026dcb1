import { isAbsolute, join, resolve } from "node:path";
import { buildInOtherProcess } from "./build.mjs";
import { CODE_FOLDER } from "./code-targets.mjs";
import { readHostedSettings } from "./hosted-platform.mjs";
import { installUpdate } from "./install-update.mjs";
import { defaultDataFolder, parseCommandLine, parseHttpUrl, parsePort } from "./options.mjs";
import { describeStartFailure, forkProgram, onShutdown, printReady } from "./processes.mjs";
import { exitWithError, isRelease, projectFolder, setUp } from "./set-up.mjs";
import { ensureBrowser, ensureSpeech } from "./system-packages.mjs";

/**
 * The default ports. They are fixed because browser storage is per origin and must survive a restart. They differ so
 * that a hosted platform never receives the local platform's session, or vice versa.
 */
const DEFAULT_PORTS = { local: "4870", hosted: "4871" };

const PAGE_FOLDER = join(projectFolder, "dist/page");

const USAGE = `npm start -- [options] [link]
  --web               serve the page without opening a window
  --port N            the port (default ${DEFAULT_PORTS.local}; 0 picks a free one)
  --data DIR          the data folder
  --faults            enable fault injection and the component gallery at /gallery
  --page-address URL  run the local platform for a page that is served from URL
  link                a link to open, such as orvanebot://thread/ID, or a folder to open in Code
To connect to a hosted platform, set these environment variables:
  ORVANE_BACKEND_URL       the platform's API, with its version path
  ORVANE_WEB_URL           its web site
  ORVANE_AUTH_SERVICE_URL  its sign-in service
  ORVANE_AUTH_SERVICE_KEY  that service's public client key`;

const hosted = readHostedSettings();
const options = readOptions();
setUp();
if (!isRelease) buildInOtherProcess();
process.env.ORVANE_CODE_DIR ||= CODE_FOLDER;

/** @type {import("node:child_process").ChildProcess | undefined} */
let shell;
/**
 * The local platform or, for a hosted platform without a window, the page server.
 * @type {import("node:child_process").ChildProcess | undefined}
 */
let server;
/**
 * The links for the next shell, if the app must restart. The newest come first, because the shell opens only one.
 * @type {string[] | undefined}
 */
let restartLinks;
let isShuttingDown = false;
/**
 * An update that the shell has unpacked. It is installed once the shell and the server have ended.
 * @type {{ folder: string, restart: boolean } | undefined}
 */
let update;
onShutdown(() => {
  isShuttingDown = true;
  // Stop the shell first, because its page may still have data to save on the platform.
  (shell ?? server)?.kill("SIGTERM");
});

if (hosted) console.log(`Using the hosted platform at ${hosted.backendUrl}`);
if (options.web || !hasDisplay()) startServer();
else {
  const browser = ensureBrowser();
  if (browser) startShell(browser);
  else {
    const configured = process.env.ORVANE_BROWSER;
    printNoWindow(
      configured ? `ORVANE_BROWSER is ${configured}, which does not exist.` : "No Chromium-family browser was found.",
    );
    startServer();
  }
}

function readOptions() {
  const { values, positionals } = parseCommandLine(USAGE, {
    options: {
      web: { type: "boolean", default: false },
      port: { type: "string", default: hosted ? DEFAULT_PORTS.hosted : DEFAULT_PORTS.local },
      data: { type: "string", default: defaultDataFolder() },
      faults: { type: "boolean", default: false },
      "page-address": { type: "string" },
    },
    allowPositionals: true,
  });
  // Each hosted platform gets its own browser profile and secrets, so that sessions and caches never cross over.
  const subfolder = hosted ? join("hosted", new URL(hosted.backendUrl).host.replace(/[^\w.-]/g, "_")) : "";
  return {
    web: values.web,
    port: parsePort(values.port),
    data: resolve(values.data, subfolder),
    dataArgument: resolve(values.data),
    faults: values.faults,
    pageAddress: values["page-address"] && parseHttpUrl("--page-address", values["page-address"]).origin,
    positionals,
    links: positionals.map(absoluteLink),
  };
}

/**
 * Makes the folder in a link absolute, relative to where the user ran npm. npm itself runs scripts in the project's
 * folder.
 */
function absoluteLink(/** @type {string} */ link) {
  const isPath = isAbsolute(link) || !/^[a-z][a-z\d+.-]+:/i.test(link);
  return isPath ? resolve(process.env.INIT_CWD ?? "", link) : link;
}

function hasDisplay() {
  return process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

/**
 * A message from the shell:
 * - "first": it is the first instance for this data folder.
 * - "handed-over": it passed its arguments to an instance that is already running.
 * - "no-window": it could not open a window.
 * - "shown": its window shows the app.
 * - "update": it quits, and the update in `folder` must be installed.
 * - "restart": it quits, and the app must restart. Sent again for each launch during a quit that installs an update.
 * @typedef {{ kind: "first" } | { kind: "handed-over" } | { kind: "no-window", reason: string } | { kind: "shown" }
 *   | { kind: "update", folder: string, restart: boolean } | { kind: "restart", links: string[] }} ShellReport
 */

/** Starts the shell, which launches its browser while the platform starts. The platform ends with the shell. */
function startShell(/** @type {string} */ browser, links = options.links) {
  const args = ["--data", options.data, "--page", PAGE_FOLDER, "--browser", browser, "--", ...links];
  args.unshift("--start-options", JSON.stringify([...optionArguments(), "--data", options.dataArgument]));
  if (hosted) args.unshift("--platform-host", new URL(hosted.backendUrl).hostname);
  shell = forkProgram("shell", args);
  let hasWindow = true;
  shell.on("message", (/** @type {ShellReport} */ report) => {
    if (report.kind === "update") update = report;
    if (report.kind === "restart") restartLinks = [...report.links, ...(restartLinks ?? [])];
    if (isShuttingDown || report.kind === "update" || report.kind === "restart") return;
    if (report.kind === "shown") return reportStarted();
    // The shell serves the page itself, so with a hosted platform it needs no server.
    if (report.kind === "first") return hosted ? shell?.send(hostedPageSettings()) : startServer();
    if (report.kind === "handed-over") {
      console.log("Orvane is already running. Its window is now in front.");
      return reportStarted();
    }
    hasWindow = false;
    printNoWindow(report.reason);
    if (!server) startServer();
  });
  shell.once("exit", () => {
    shell = undefined;
    if (hasWindow || isShuttingDown) server?.kill("SIGTERM");
    if (!server) exitOrRestart();
  });
}

/** After an update, reports to the previous version that this one has started, so that it is not restored. */
function reportStarted() {
  if (process.connected) process.send?.({ kind: "started" });
}

/** Returns the command-line arguments without links. */
function optionArguments() {
  return process.argv.slice(2).filter((argument) => argument !== "--" && !options.positionals.includes(argument));
}

async function exitOrRestart() {
  const links = isShuttingDown ? undefined : restartLinks;
  restartLinks = undefined;
  if (update) {
    const restart = (update.restart || links !== undefined) && !isShuttingDown;
    process.exitCode = await installUpdate({
      installed: resolve(projectFolder),
      staged: update.folder,
      data: options.data,
      args: [...optionArguments(), ...(links ?? [])],
      restart,
    });
  } else if (links) {
    const browser = ensureBrowser();
    if (browser) return startShell(browser, links);
  }
  process.exit();
}

function printNoWindow(/** @type {string} */ reason) {
  console.log(`No window: ${reason}\nOnce Orvane is ready, open its address in your browser.`);
}

function startServer() {
  server = forkServer();
  let ownsServer = true;
  server.once("message", (/** @type {import("./processes.mjs").ServerReport} */ report) => {
    if (report.kind === "failed") return exitWithError(describeStartFailure(report.reason, options.port));
    ownsServer = report.kind === "ready";
    if (ownsServer) printReady(report);
    else console.log(`Orvane is already running with this data folder: ${report.pageAddress}`);
    if (options.web) reportStarted();
    if (shell?.connected) shell.send(report.settings);
  });
  server.once("exit", (code) => {
    server = undefined;
    process.exitCode = code ?? 0;
    if (!shell) exitOrRestart();
    else if (ownsServer) shell.kill("SIGTERM");
  });
}

function forkServer() {
  const args = ["--port", String(options.port), "--page", PAGE_FOLDER];
  if (hosted) return forkProgram("page-server", [...args, "--settings", JSON.stringify(hostedPageSettings())]);
  if (options.faults) args.push("--faults");
  if (options.pageAddress) args.push("--page-address", options.pageAddress);
  ensureSpeech();
  return forkProgram("platform", [...args, "--data", options.data]);
}

function hostedPageSettings() {
  return { ...hosted, ...(options.faults && { testing: "1" }) };
}
