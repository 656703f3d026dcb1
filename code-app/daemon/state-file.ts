import { copyFileSync } from "node:fs";
import { type AgentRecord, agentRecordSchema, type Workspace, workspaceSchema } from "@shared/code/daemon-protocol";
import { writeFileAtomically } from "@shared/files/atomic-write";
import { readTextIfExists } from "@shared/files/read-text";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";

const stateSchema = z.object({
  serverId: z.string(),
  workspaces: z.array(z.unknown()),
  agents: z.array(z.unknown()),
});

export interface DaemonState {
  readonly serverId: string;
  readonly workspaces: readonly Workspace[];
  readonly agents: readonly AgentRecord[];
}

/**
 * Reads the daemon's state. Leaves out invalid projects and chats, such as those from a later version of the app, and
 * chats without a project. In this case, keeps a copy of the file, so that they can be recovered manually.
 */
export function readState(file: string): DaemonState {
  const text = readTextIfExists(file);
  const stored = stateSchema.safeParse(tryParseJson(text ?? "")).data;
  const workspaces = (stored?.workspaces ?? []).flatMap((entry) => workspaceSchema.safeParse(entry).data ?? []);
  const projectIds = new Set(workspaces.map(({ id }) => id));
  const agents = (stored?.agents ?? [])
    .flatMap((entry) => agentRecordSchema.safeParse(entry).data ?? [])
    .filter(({ workspaceId, archivedAt }) => archivedAt || projectIds.has(workspaceId));
  const isWhole = workspaces.length === stored?.workspaces.length && agents.length === stored.agents.length;
  if (text !== undefined && !isWhole) copyFileSync(file, `${file}.damaged-${Date.now()}`);
  return { serverId: stored?.serverId ?? crypto.randomUUID(), workspaces, agents };
}

export function writeState(file: string, state: DaemonState): void {
  writeFileAtomically(file, JSON.stringify(state));
}
