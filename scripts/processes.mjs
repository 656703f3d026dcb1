import { fork } from "node:child_process";
import { join } from "node:path";
import { projectFolder } from "./set-up.mjs";

const PARENT_POLL_INTERVAL_MS = 2000;

/**
 * The one message that the local platform or the page server sends once it has started. "taken" means that another
 * platform already runs on the same data folder. Only the local platform sends `email` and `outbox`.
 * @typedef {{ kind: "ready", pageAddress: string, settings: object, email?: string, outbox?: string }
 *   | { kind: "taken", pageAddress: string, settings: object } | { kind: "failed", reason: string }} ServerReport
 */

/**
 * Forks a built program in its own process group, so that Ctrl+C reaches only this script, which orders the shutdown.
 */
export function forkProgram(/** @type {string} */ name, /** @type {string[]} */ args) {
  return fork(join(projectFolder, "dist", name, "main.js"), args, {
    stdio: ["ignore", "inherit", "inherit", "ipc"],
    detached: process.platform !== "win32",
  });
}

/** Calls `shutDown` on a termination signal, and when the npm process that ran this script has exited. */
export function onShutdown(/** @type {() => void} */ shutDown) {
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, shutDown);
  if (!["start", "dev"].includes(process.env.npm_lifecycle_event ?? "")) return;
  // A signal sent only to npm does not reach this script, so check whether the parent process has changed.
  const parent = process.ppid;
  const timer = setInterval(() => {
    if (process.ppid === parent) return;
    clearInterval(timer);
    process.emit("SIGHUP");
  }, PARENT_POLL_INTERVAL_MS);
  timer.unref();
}

/** Prints that the app is ready. The end-to-end tests parse this line. */
export function printReady(/** @type {{ pageAddress: string, email?: string, outbox?: string }} */ report) {
  const signIn = report.email ? ` (sign in as ${report.email}, mail: ${report.outbox})` : "";
  console.log(`Orvane is ready: ${report.pageAddress}${signIn}`);
}

export function describeStartFailure(/** @type {string} */ reason, /** @type {number} */ port) {
  if (reason !== "port-taken") return `Orvane could not start: ${reason}`;
  return `Port ${port} is in use by another program. Choose another with --port N.`;
}
