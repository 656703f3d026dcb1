import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { ComputerState } from "@/lib/records/computer";
import { type WorkspaceOwner, workspaceUrl } from "@/lib/workspace/workspace-file";

const LISTING_TIMEOUT_MS = 180_000;

export interface WorkspaceEntry {
  readonly name: string;
  /** Absolute. */
  readonly path: string;
  readonly type: "file" | "directory";
  /** Whether version control ignores the entry. */
  readonly ignored: boolean;
  /** In bytes. Undefined for a folder. */
  readonly size?: number;
  /** In milliseconds since the epoch. Not every computer reports it. */
  readonly modified?: number;
}

export interface WorkspaceListing {
  readonly status: ComputerState;
  readonly entries: readonly WorkspaceEntry[];
}

/** Without `mayWake`, the listing fails on a stopped computer. */
export function listWorkspaceFolder(owner: WorkspaceOwner, path: string, { mayWake = true } = {}) {
  const url = workspaceUrl(owner, "", { path, ...(!mayWake && { wake: "0" }) });
  return fetchLocalApi<WorkspaceListing>(url, { timeoutMs: LISTING_TIMEOUT_MS });
}

/** Asks the platform for the computer's state, without waking it. */
export async function readComputerState(owner: WorkspaceOwner): Promise<ComputerState> {
  const { status } = await fetchLocalApi<{ status: ComputerState }>(workspaceUrl(owner, "/status", { fresh: "1" }));
  return status;
}
