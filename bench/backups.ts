import { once } from "node:events";
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from "node:fs";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startApp } from "../e2e/app";
import type { BackupSummary } from "../src/backups/backup-records";
import type { Benchmark } from "./benchmark";
import { memoryInUse } from "./page-memory";

const FILE_BYTES = 1024 ** 3;

const SUMMARY: BackupSummary = {
  createdAt: "2026-01-01T00:00:00Z",
  appVersion: "1",
  bots: 1,
  groups: 0,
  threads: 1,
  messages: 1,
  files: 1,
  bytes: FILE_BYTES,
  warnings: [],
  exclusions: [],
};

export const benchmarks: readonly Benchmark[] = [
  {
    name: "the page's memory while it validates a backup of 1 GiB, against the file",
    limit: 0.05,
    measure: measureMemory,
  },
];

async function measureMemory(): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), "orvane-bench-"));
  const file = join(folder, "large.vymbackup");
  writeFileSync(file, "");
  truncateSync(file, FILE_BYTES); // A sparse file, which takes no disk space.
  const received = { bytes: 0 };
  const server = await startBackupServer(received);
  const app = await startApp();
  try {
    const { port } = server.address() as AddressInfo;
    const page = await app.open(`/gallery?screen=backups&api=http://127.0.0.1:${port}`);
    await page.getByLabel("Backup file").setInputFiles(file);
    await page.getByLabel("Password for this backup").fill("a long password");
    const before = await memoryInUse(page, { withGarbage: true });
    await page.getByRole("button", { name: "Validate backup" }).click();
    const summary = page.getByRole("region", { name: "Validated backup" });
    let most = before;
    while (!(await summary.isVisible())) most = Math.max(most, await memoryInUse(page, { withGarbage: true }));
    if (received.bytes !== FILE_BYTES) throw new Error(`The server received ${received.bytes} bytes`);
    return (most - before) / FILE_BYTES;
  } finally {
    await app.stop();
    server.close();
    rmSync(folder, { recursive: true });
  }
}

/** Starts a server that accepts any file with any password. */
async function startBackupServer(received: { bytes: number }): Promise<Server> {
  const server = createServer(async (request, response) => {
    for (const name of ["origin", "methods", "headers"]) response.setHeader(`access-control-allow-${name}`, "*");
    if (request.method === "OPTIONS") return response.end();
    const action = request.url?.split("/").at(-1);
    for await (const chunk of request) if (action === "upload") received.bytes += chunk.length;
    if (action === "status") return response.end('{"available":true}');
    if (action === "upload") return response.end('{"id":"upload"}');
    if (action === "preview") return response.end(JSON.stringify({ id: "backup", summary: SUMMARY }));
    response.writeHead(404).end();
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  return server;
}
