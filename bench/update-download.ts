import { execFile } from "node:child_process";
import { randomBytes } from "node:crypto";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { build } from "vite";
import { startTestFeed } from "../shell/updates/test-feed";
import type { Benchmark } from "./benchmark";

const SIZE = 200 * 1024 * 1024;

/**
 * A script that runs the shell's updater in a separate process, and prints by how many bytes the download increases its
 * memory.
 */
const DOWNLOADER = `
  import { Updater } from "./updater.mjs";
  const [feed, publicKey, installFolder] = process.argv.slice(2);
  const updater = new Updater({ release: { version: "1.0.0", publicKey }, installFolder, feed: Promise.resolve(feed) });
  await updater.check();
  const before = process.memoryUsage.rss();
  let peak = before;
  updater.onState(() => (peak = Math.max(peak, process.memoryUsage.rss())));
  const { status, message } = await updater.download();
  if (status !== "downloaded") throw new Error(message);
  console.log(peak - before);`;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "the memory that downloading an update of 200 MiB takes, against its size",
    limit: 0.25,
    async measure() {
      const folder = mkdtempSync(join(tmpdir(), "orvane-bench-"));
      const feed = await startTestFeed();
      try {
        feed.publish("1.0.1", randomBytes(SIZE));
        await build({
          configFile: false,
          logLevel: "error",
          publicDir: false,
          ssr: { noExternal: true },
          resolve: { tsconfigPaths: true },
          build: {
            ssr: "shell/updates/updater.ts",
            outDir: folder,
            rollupOptions: { output: { entryFileNames: "updater.mjs" } },
          },
        });
        const installed = join(folder, "orvane");
        mkdirSync(installed);
        writeFileSync(join(folder, "download.mjs"), DOWNLOADER);
        const { stdout } = await promisify(execFile)(process.execPath, [
          join(folder, "download.mjs"),
          feed.url,
          feed.publicKey,
          installed,
        ]);
        return Number.parseInt(stdout, 10) / SIZE;
      } finally {
        feed.stop();
        rmSync(folder, { recursive: true });
      }
    },
  },
];
