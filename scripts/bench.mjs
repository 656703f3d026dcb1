import { readdirSync } from "node:fs";
import { basename, join } from "node:path";
import { createServer } from "vite";
import { projectFolder, setUp } from "./set-up.mjs";

/**
 * Runs the benchmarks in `bench/`, one after the other; arguments choose files by a part of their names. Each file
 * exports a list `benchmarks`. A ratio above its limit is measured twice more before it counts, because other programs
 * may have been busy.
 */
setUp();
const TRIES = 3;
const wanted = process.argv.slice(2);
const vite = await createServer({
  root: projectFolder,
  logLevel: "warn",
  server: { middlewareMode: true, hmr: false, ws: false, watch: null },
  appType: "custom",
  optimizeDeps: { noDiscovery: true },
});

let isGood = true;
for (const file of readdirSync(join(projectFolder, "bench")).sort()) {
  if (wanted.length > 0 && !wanted.some((part) => basename(file).includes(part))) continue;
  /** @type {{ benchmarks?: import("../bench/benchmark").Benchmark[] }} */
  const { benchmarks = [] } = await vite.ssrLoadModule(`/bench/${file}`);
  for (const benchmark of benchmarks) isGood = (await run(benchmark)) && isGood;
}
await vite.close();
process.exit(isGood ? 0 : 1);

/** @param {import("../bench/benchmark").Benchmark} benchmark */
async function run({ name, limit, measure }) {
  let ratio = Number.POSITIVE_INFINITY;
  for (let tries = 0; tries < TRIES && ratio > limit; tries++) ratio = Math.min(ratio, await measure());
  console.log(`${ratio <= limit ? "good  " : "FAILED"} ${ratio.toFixed(2)} (at most ${limit})  ${name}`);
  return ratio <= limit;
}
