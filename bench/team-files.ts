import { strToU8, zipSync } from "fflate";
import { readAgentImportZip } from "@/new-bot/import/agent-archive";
import { parseTeamFile } from "@/team-library/files/team-file";
import { type Benchmark, median } from "./benchmark";
import { withPage } from "./browser-page";
import { backupWith } from "./team-backup";

const RUNS = 5;
const BACKUP_BYTES = 49_000_000;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "an archive of 20,000 small files against one of 2,000",
    limit: 12,
    async measure() {
      const [small, large] = [archiveOf(2000), archiveOf(20_000)];
      const read = (archive: Uint8Array) => timeOf(() => readAgentImportZip(archive));
      await read(small); // warm-up
      return (await read(large)) / (await read(small));
    },
  },
  {
    name: "a backup of 100,000 messages against one of 10,000",
    limit: 12,
    async measure() {
      const [small, large] = [backupWith(10_000, "Hello"), backupWith(100_000, "Hello")];
      const check = (backup: object) => timeOf(async () => parseTeamFile(backup));
      await check(small); // warm-up
      return (await check(large)) / (await check(small));
    },
  },
  {
    name: "the page's longest pause while a 50 MB backup is checked, against the whole check",
    limit: 0.25,
    measure: () => withPage("team-files-page", (page) => page.evaluate((bytes) => checkBackup(bytes), BACKUP_BYTES)),
  },
];

async function timeOf(work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    const startedAt = performance.now();
    await work();
    times.push(performance.now() - startedAt);
  }
  return median(times);
}

function archiveOf(fileCount: number): Uint8Array {
  const agents = [{ key: "ann", name: "Ann", files: "agents/ann/files/" }];
  const files = Array.from({ length: fileCount }, (_, index) => [
    `agents/ann/files/${index % 100}/${index}.txt`,
    strToU8(`File ${index}`),
  ]);
  const manifest = strToU8(JSON.stringify({ format: "orvane-agent-import", version: 1, agents }));
  return zipSync({ "orvane-import.json": manifest, ...Object.fromEntries(files) });
}
