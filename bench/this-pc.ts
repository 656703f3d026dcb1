import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { startApp } from "../e2e/app";
import { runTurn, setUpTrustedBot } from "../e2e/bot-turns";
import { WorkerProcess } from "../e2e/worker-process";
import { SANDBOX_PORTS } from "../src/orvane/sdk/previews";
import { type Benchmark, median } from "./benchmark";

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
  {
    name: "This PC: reading a small file through the tunnel, against reading one on the thread's cloud computer",
    limit: 3,
    measure: compareReads,
  },
];

const READS = 200;

async function compareReads(): Promise<number> {
  const app = await startApp();
  const worker = new WorkerProcess();
  try {
    const authorized = app.context.waitForEvent("request", (request) => request.url().endsWith("/v1/projects"));
    const page = await app.signIn();
    const { authorization = "" } = (await authorized).headers();
    const request = async (method: string, path: string, body?: object) => {
      const headers = { authorization, "content-type": "application/json" };
      const response = await fetch(`${app.platform}/v1${path}`, {
        method,
        headers,
        body: body && JSON.stringify(body),
      });
      if (!response.ok) throw new Error(`${path}: ${response.status} ${await response.text()}`);
      return response.json();
    };

    const bot = await setUpTrustedBot(app, page, "Juno");
    await runTurn(page, bot, "write `small.txt`: Hello");
    const { sandbox } = await request("POST", `/projects/${bot.id}/sessions/${bot.threadId}/start`, {});
    const cloudFile = `/p/${sandbox.external_id}/${SANDBOX_PORTS.ZENDREL_MASTER}/file/content?path=small.txt`;

    const name = { name: "Desk", capabilities: ["filesystem"] };
    const { tunnelId, setupToken: token } = await request("POST", "/tunnel/connections", name);
    await worker.start({}, { tunnelId, token, apiUrl: `${app.platform}/v1/tunnel` });
    const scope = { paths: [worker.project] };
    await request("POST", `/tunnel/permissions/${tunnelId}`, { capability: "filesystem", scope });
    const path = join(worker.project, "small.txt");
    writeFileSync(path, "Hello");
    const ownFile = { method: "fs.read", params: { path } };

    const times = { cloud: [] as number[], own: [] as number[] };
    for (let read = 0; read < READS; read++) {
      times.cloud.push(await timeOf(() => request("GET", cloudFile)));
      times.own.push(await timeOf(() => request("POST", `/tunnel/rpc/${tunnelId}`, ownFile)));
    }
    return median(times.own) / median(times.cloud);
  } finally {
    await worker.close();
    await app.stop();
  }
}

async function timeOf(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** Returns the worker's resident memory after a program has written this many MiB. */
async function memoryAfter(size: number): Promise<number> {
  const worker = new WorkerProcess();
  try {
    await worker.start();
    const args = ["-c", `head -c ${size}M /dev/zero | tr '\\0' x`];
    const { result } = await worker.call("process_start", { command: "sh", args, cwd: worker.project });
    const waitForEnd = () =>
      worker.call("process_output", { id: result?.id, since: Number.MAX_SAFE_INTEGER, waitMs: 20_000 });
    while ((await waitForEnd()).result?.running) {}
    return Number(/^VmRSS:\s+(\d+)/m.exec(readFileSync(`/proc/${worker.pid}/status`, "utf8"))?.[1]);
  } finally {
    await worker.close();
  }
}
