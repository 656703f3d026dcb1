import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { fileURLToPath } from "node:url";

const LOCK = fileURLToPath(new URL("../dist/checkout.lock", import.meta.url));
const POLL_INTERVAL_MS = 100;
const STALE_AFTER_MS = 10 * 60_000;

/**
 * Blocks until no other process is installing or building in this checkout, so that two of them never overwrite each
 * other's output. Returns the function that releases the lock.
 */
export function lockCheckout() {
  mkdirSync(dirname(LOCK), { recursive: true });
  while (!tryLock()) Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, POLL_INTERVAL_MS);
  return () => rmSync(LOCK, { force: true });
}

function tryLock() {
  try {
    writeFileSync(LOCK, String(process.pid), { flag: "wx" });
    return true;
  } catch (error) {
    if (errorCode(error) !== "EEXIST") throw error;
    if (isStale()) rmSync(LOCK, { force: true });
    return false;
  }
}

/** A lock is stale if its owner has exited, or if it is so old that the pid may have been reused. */
function isStale() {
  try {
    process.kill(Number(readFileSync(LOCK, "utf8")), 0);
    return Date.now() - statSync(LOCK).mtimeMs > STALE_AFTER_MS;
  } catch (error) {
    return errorCode(error) === "ESRCH";
  }
}

function errorCode(/** @type {unknown} */ error) {
  return error instanceof Error && "code" in error ? error.code : undefined;
}
