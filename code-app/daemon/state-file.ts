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

/**
 * Reads the daemon's state. Moves a damaged file aside instead of overwriting it, so that it can be recovered manually.
 */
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
