import { TEAM_IMPORT_MAX_BYTES } from "./backup-file";
import type { TeamFileSummary } from "./team-file";
import type { WorkerResponse } from "./team-file-worker";

/** Reads a picked or dropped file. Rejects with a user-facing error if it does not contain a team. */
export async function readTeamFile(file: File): Promise<TeamFileSummary> {
  if (file.size > TEAM_IMPORT_MAX_BYTES) throw new Error("That file exceeds the 50 MB import limit.");
  const worker = new Worker(new URL("./team-file-worker.ts", import.meta.url), { type: "module" });
  try {
    const response = await new Promise<WorkerResponse>((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<WorkerResponse>) => resolve(data);
      worker.onerror = () => reject(new Error("That file could not be read."));
      worker.postMessage(file);
    });
    if ("error" in response) throw new Error(response.error);
    return response.summary;
  } finally {
    worker.terminate();
  }
}
