import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";

const INTERVAL_BYTES = 8 * 1024 * 1024;

setFlagsFromString("--expose-gc");
const collect: (options: { type: "minor" }) => void = runInNewContext("gc");
let unreleased = 0;

/**
 * Frees the chunks in which output arrives. The engine sees only their small wrappers, and by itself would let tens of
 * megabytes gather while a program writes much.
 */
export function releaseChunks(length: number): void {
  unreleased += length;
  if (unreleased < INTERVAL_BYTES) return;
  unreleased = 0;
  collect({ type: "minor" });
}
