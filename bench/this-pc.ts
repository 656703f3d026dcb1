import { readFileSync } from "node:fs";
import { WorkerProcess } from "../e2e/worker-process";
import type { Benchmark } from "./benchmark";

export const benchmarks: readonly Benchmark[] = [
  {
    name: "This PC: the worker's memory after a command has written 1 GiB, against 1 MiB",
    limit: 1.5,
    measure: async () => {
      const small = await memoryAfter(1);
      const large = await memoryAfter(1024);
      return large / small;
    },
  },
];

/** Returns the worker's resident memory once a program has written so many MiB. */
async function memoryAfter(size: number): Promise<number> {
  const worker = new WorkerProcess();
  try {
    await worker.start();
    const args = ["-c", `head -c ${size}M /dev/zero | tr '\\0' x`];
    const { result } = await worker.call("process_start", { command: "sh", args, cwd: worker.project });
    const ended = () =>
      worker.call("process_output", { id: result?.id, since: Number.MAX_SAFE_INTEGER, waitMs: 20_000 });
    while ((await ended()).result?.running) {}
    return Number(/^VmRSS:\s+(\d+)/m.exec(readFileSync(`/proc/${worker.pid}/status`, "utf8"))?.[1]);
  } finally {
    await worker.close();
  }
}
