import { readdirSync } from "node:fs";
import { basename, join } from "node:path";
import { projectFolder, setUp } from "./set-up.mjs";

/**
 * `npm run bench`: runs the `benchmarks` that the files in `bench/` export, one at a time. Arguments filter by file
 * name. A ratio above its limit is measured up to twice more, because other processes may have skewed it.
 */
setUp({ forDevelopment: true });
const MAX_ATTEMPTS = 3;
const filters = process.argv.slice(2);
const { createServer } = await import("vite");
const vite = await createServer({
  root: projectFolder,
  logLevel: "warn",
  server: { middlewareMode: true, hmr: false, ws: false, watch: null },
  appType: "custom",
  optimizeDeps: { noDiscovery: true },
});

let allPassed = true;
for (const file of readdirSync(join(projectFolder, "bench")).sort()) {
  if (file.endsWith(".tsx")) continue; // These files run in the browser only.
  if (filters.length > 0 && !filters.some((filter) => basename(file).includes(filter))) continue;
  /** @type {{ benchmarks?: import("../bench/benchmark").Benchmark[] }} */
  const { benchmarks = [] } = await vite.ssrLoadModule(`/bench/${file}`);
  for (const benchmark of benchmarks) allPassed = (await runBenchmark(benchmark)) && allPassed;
}
await vite.close();
process.exit(allPassed ? 0 : 1);

/** @param {import("../bench/benchmark").Benchmark} benchmark */
async function runBenchmark({ name, limit, measure }) {
  let ratio = Number.POSITIVE_INFINITY;
  try {
    for (let attempt = 0; attempt < MAX_ATTEMPTS && ratio > limit; attempt++) ratio = Math.min(ratio, await measure());
  } catch (error) {
    console.error(error);
    console.log(`FAILED  ${name}`);
    return false;
  }
  console.log(`${ratio <= limit ? "passed" : "FAILED"} ${ratio.toFixed(2)} (limit ${limit})  ${name}`);
  return ratio <= limit;
}
