import { spawn } from "node:child_process";
import { existsSync, rmSync } from "node:fs";
import { delimiter, join, resolve } from "node:path";
import { Readable, Writable } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";

/** @typedef {Awaited<ReturnType<typeof openPage>>} Page */

const TIMEOUT_MS = 45_000;
/** How long after an input to wait for a navigation to start. */
const NAVIGATION_STARTS_MS = 150;
const VIEWPORT = { width: 1280, height: 720, deviceScaleFactor: 1, mobile: false };
const BROWSER_NAMES = ["chromium", "chromium-browser", "google-chrome", "chrome.exe", "msedge.exe"];
const MAC_BROWSER = "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome";

/** Starts a headless browser with a fresh profile in the current folder, and attaches to its only page. */
export async function openPage() {
  let isLoading = false;
  let mainFrameId = "";
  const browser = startBrowser((method, { frameId }) => {
    if (method === "Page.javascriptDialogOpening")
      send("Page.handleJavaScriptDialog", { accept: true }).catch(() => {
        // Ignore the error: the page has closed.
      });
    if (frameId !== mainFrameId) return;
    if (method === "Page.frameStartedLoading") isLoading = true;
    if (method === "Page.frameStoppedLoading") isLoading = false;
  });
  const { targetId } = await browser.send("Target.createTarget", { url: "about:blank" });
  const { sessionId } = await browser.send("Target.attachToTarget", { targetId, flatten: true });
  mainFrameId = targetId;
  const send = (/** @type {string} */ method, params = {}) => browser.send(method, params, sessionId);
  await send("Page.enable");
  await send("Emulation.setDeviceMetricsOverride", VIEWPORT);

  return {
    send,
    closed: browser.closed,
    /** Runs a self-contained function in the page. */
    async evaluate(/** @type {Function} */ script, /** @type {unknown[]} */ ...args) {
      const expression = `(${script})(...${JSON.stringify(args)})`;
      const { result, exceptionDetails } = await send("Runtime.evaluate", { expression, returnByValue: true });
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
      return result.value;
    },
    /**
     * Waits for a navigation that the last action may have started. Stops waiting for a page that never finishes
     * loading.
     */
    async waitForNavigation() {
      await wait(NAVIGATION_STARTS_MS);
      const deadline = Date.now() + TIMEOUT_MS;
      while (isLoading && Date.now() < deadline) await wait(25);
    },
  };
}

/** Speaks the DevTools protocol over a pipe: JSON messages, each ended by a NUL. */
function startBrowser(/** @type {(method: string, params: { frameId?: string }) => void} */ onEvent) {
  const profile = resolve(".agent-browser-profile");
  rmSync(profile, { recursive: true, force: true });
  const flags = ["--headless", "--remote-debugging-pipe", "--disable-gpu", "--disable-background-networking"];
  // On Linux the computer is the sandbox, and the browser lacks the capabilities to set up its own.
  if (process.platform === "linux") flags.push("--no-sandbox");
  const child = spawn(findBrowser(), [...flags, "--hide-scrollbars", "--no-first-run", `--user-data-dir=${profile}`], {
    stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
    // Do not use the computer's own temporary folder, whose path can be too long for the browser's sockets.
    env: { ...process.env, TMPDIR: undefined },
  });
  const [, , , input, output] = child.stdio;
  if (!(input instanceof Writable && output instanceof Readable)) throw new Error("The browser did not start");
  input.on("error", () => {});
  output.on("error", () => {});

  /** @type {Map<number, (reply: { result?: object, error?: { message: string } }) => void>} */
  const pending = new Map();
  let lastId = 0;
  let buffered = "";
  output.setEncoding("utf8").on("data", (chunk) => {
    const messages = (buffered + chunk).split("\0");
    buffered = messages.pop() ?? "";
    for (const { id, method, params, ...reply } of messages.map((message) => JSON.parse(message))) {
      if (method) onEvent(method, params ?? {});
      else pending.get(id)?.(reply);
    }
  });
  const closed = new Promise((resolve) => child.once("exit", resolve).once("error", resolve));
  closed.then(() => {
    for (const waitForNavigation of pending.values())
      waitForNavigation({ error: { message: "The browser has ended" } });
  });

  /** @type {(method: string, params: object, sessionId?: string) => Promise<any>} */
  const send = (method, params, sessionId) =>
    new Promise((resolve, reject) => {
      const id = ++lastId;
      const timeout = setTimeout(() => pending.get(id)?.({ error: { message: "The page is stuck" } }), TIMEOUT_MS);
      pending.set(id, ({ result, error }) => {
        clearTimeout(timeout);
        pending.delete(id);
        if (error) reject(new Error(error.message));
        else resolve(result);
      });
      input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  return { send, closed };
}

function findBrowser() {
  const { ORVANE_BROWSER, PATH = "" } = process.env;
  const onPath = BROWSER_NAMES.flatMap((name) => PATH.split(delimiter).map((folder) => join(folder, name)));
  const found = (ORVANE_BROWSER ? [ORVANE_BROWSER] : [...onPath, MAC_BROWSER]).find((file) => existsSync(file));
  if (!found) throw new Error("No browser was found on this computer. Install Chromium.");
  return found;
}
