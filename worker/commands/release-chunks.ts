import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";

const INTERVAL_BYTES = 8 * 1024 * 1024;

setFlagsFromString("--expose-gc");
const collect: (options: { type: "minor" }) => void = runInNewContext("gc");
let unreleased = 0;

/**
 * Triggers garbage collection of output chunks. The engine only counts their small wrapper objects, so tens of
 * megabytes would otherwise accumulate while a program writes much output.
 */
export function releaseChunks(length: number): void {
  unreleased += length;
  if (unreleased < INTERVAL_BYTES) return;
  unreleased = 0;
  collect({ type: "minor" });
}
