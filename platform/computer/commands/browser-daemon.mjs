import { once } from "node:events";
import { rmSync } from "node:fs";
import { connect, createServer } from "node:net";
import { createInterface } from "node:readline";
import { ACTIONS } from "./browser-actions.mjs";
import { openPage } from "./browser-page.mjs";

// Keeps one browser page open and runs the requests of `agent-browser` on it, one at a time. Argument: the socket.

const [socketPath = ""] = process.argv.slice(2);
/** @param {unknown} error */
const failure = (error) => ({ error: error instanceof Error ? error.message : String(error) });

try {
  if (await isListening()) process.send?.("ready");
  else await serve();
} catch (error) {
  process.send?.(failure(error), () => process.exit(1));
}

/** Checks for another daemon, because two commands that start at the same time each start one. */
async function isListening() {
  const socket = connect(socketPath);
  const isConnected = await once(socket, "connect").then(Boolean, () => false);
  socket.destroy();
  return isConnected;
}

async function serve() {
  // Remove a leftover socket file, which remains when the computer falls asleep.
  if (process.platform !== "win32") rmSync(socketPath, { force: true });
  const opening = openPage();
  /** @type {Promise<unknown>} */
  let queue = opening;
  const server = createServer((socket) => {
    socket.on("error", () => {});
    createInterface(socket)
      .on("error", () => {})
      .once("line", (line) => {
        queue = queue.then(async () => socket.end(JSON.stringify(await run(await opening, line).catch(failure))));
      });
  }).listen(socketPath);
  const [page] = await Promise.all([opening, once(server, "listening")]);
  page.closed.then(() => process.exit());
  process.send?.("ready");
}

/**
 * @param {import("./browser-page.mjs").Page} page
 * @param {string} line
 */
async function run(page, line) {
  const { name, args, folder } = JSON.parse(line);
  return { output: await ACTIONS.get(name)?.run(page, args, folder) };
}
