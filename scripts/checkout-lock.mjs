import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { fileURLToPath } from "node:url";

const LOCK = fileURLToPath(new URL("../dist/in-work", import.meta.url));
const LOOK_AGAIN_MS = 100;
const LONGEST_WORK_MS = 10 * 60_000;

/**
 * Waits until nobody else installs or builds in this checkout, and answers how to let the next one in. Two starts at
 * once would write over each other.
 */
export function lockCheckout() {
  mkdirSync(dirname(LOCK), { recursive: true });
  while (!takeLock()) Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, LOOK_AGAIN_MS);
  return () => rmSync(LOCK, { force: true });
}

function takeLock() {
  try {
    writeFileSync(LOCK, String(process.pid), { flag: "wx" });
    return true;
  } catch (problem) {
    if (codeOf(problem) !== "EEXIST") throw problem;
    if (isLeftBehind()) rmSync(LOCK, { force: true });
    return false;
  }
}

/** Whoever took the lock has ended without giving it back. */
function isLeftBehind() {
  try {
    process.kill(Number(readFileSync(LOCK, "utf8")), 0);
    return Date.now() - statSync(LOCK).mtimeMs > LONGEST_WORK_MS;
  } catch (problem) {
    return codeOf(problem) === "ESRCH";
  }
}

function codeOf(/** @type {unknown} */ problem) {
  return problem instanceof Error && "code" in problem ? problem.code : undefined;
}
