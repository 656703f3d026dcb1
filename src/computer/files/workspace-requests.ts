import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { ComputerState } from "@/lib/records/computer";
import { type WorkspaceOwner, workspaceUrl } from "@/lib/workspace/workspace-file";

const LISTING_TIMEOUT_MS = 180_000;

export interface WorkspaceEntry {
  readonly name: string;
  /** The absolute path. */
  readonly path: string;
  readonly type: "file" | "directory";
  /** Whether version control ignores the entry. */
  readonly ignored: boolean;
  /** The size in bytes. Undefined for a folder. */
  readonly size?: number;
  /** The time of the last change, in milliseconds since the epoch. Not every computer reports it. */
  readonly modified?: number;
}

export interface WorkspaceListing {
  readonly status: ComputerState;
  readonly entries: readonly WorkspaceEntry[];
}

/** Lists a folder. Without `mayWake`, this fails if the computer is stopped. */
export function listWorkspaceFolder(owner: WorkspaceOwner, path: string, { mayWake = true } = {}) {
  const url = workspaceUrl(owner, "", { path, ...(!mayWake && { wake: "0" }) });
  return fetchLocalApi<WorkspaceListing>(url, { timeoutMs: LISTING_TIMEOUT_MS });
}

/** Requests the computer's state from the platform, without waking the computer. */
export async function readComputerState(owner: WorkspaceOwner): Promise<ComputerState> {
  const { status } = await fetchLocalApi<{ status: ComputerState }>(workspaceUrl(owner, "/status", { fresh: "1" }));
  return status;
}
