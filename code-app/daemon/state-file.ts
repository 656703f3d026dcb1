import { existsSync, readFileSync, renameSync } from "node:fs";
import { agentRecordSchema, workspaceSchema } from "@shared/code/daemon-protocol";
import { writeFileAtomically } from "@shared/files/atomic-write";
import { z } from "zod";

const stateSchema = z.object({
  serverId: z.string(),
  workspaces: z.array(workspaceSchema),
  agents: z.array(agentRecordSchema),
});

export type DaemonState = z.infer<typeof stateSchema>;

/** A damaged file is moved aside rather than overwritten, so that it can still be recovered by hand. */
export function readState(file: string): DaemonState {
  if (existsSync(file)) {
    const text = readFileSync(file, "utf8");
    try {
      return stateSchema.parse(JSON.parse(text));
    } catch {
      renameSync(file, `${file}.damaged-${Date.now()}`);
    }
  }
  return { serverId: crypto.randomUUID(), workspaces: [], agents: [] };
}

export function writeState(file: string, state: DaemonState): void {
  writeFileAtomically(file, JSON.stringify(state));
}
