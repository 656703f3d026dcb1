import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { openSessionRecords } from "../platform/projects/session-records";
import { openCollection } from "../platform/records/collection";
import { type Benchmark, median } from "./benchmark";

const THREADS = 50;
const BOTS = 200;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "thread lists: a bot's 50 threads among 200 bots against the same alone",
    limit: 2,
    async measure() {
      const folder = mkdtempSync(join(tmpdir(), "orvane-bench-"));
      const sessions = openSessionRecords((name, schema) => openCollection(folder, name, schema));
      const addThreads = (projectId: string) => {
        for (let thread = 0; thread < THREADS; thread++) sessions.add({ projectId, agentName: "general" });
      };
      const timeListing = () => median(Array.from({ length: 2000 }, () => timeOf(() => sessions.ofProject("first"))));
      addThreads("first");
      timeListing();
      const alone = timeListing();
      for (let bot = 1; bot < BOTS; bot++) addThreads(`bot ${bot}`);
      const among = timeListing();
      rmSync(folder, { recursive: true });
      return among / alone;
    },
  },
];

function timeOf(work: () => unknown): number {
  const startedAt = performance.now();
  work();
  return performance.now() - startedAt;
}
