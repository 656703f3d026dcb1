import { useCallback } from "react";
import { UPLOADS_DIR } from "@/lib/attachments/uploads-folder";
import { useLoading } from "@/lib/loading/use-loading";
import { WORKSPACE_ROOT } from "@/lib/workspace/workspace";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { listWorkspaceFolder, type WorkspaceEntry } from "../../files/workspace-requests";
import type { PortalThread } from "./use-desktop";

/** The files in the uploads folder. The list reloads when `busy` or `refreshes` changes, but never wakes a computer. */
export function useUploads({ botId, threadId, busy }: PortalThread, refreshes: number): readonly WorkspaceEntry[] {
  const load = useCallback(() => listUploads({ botId, threadId }), [botId, threadId]);
  const { loaded } = useLoading(load, { reloadKey: `${busy} ${refreshes}` });
  return loaded.value ?? []; // empty while the computer sleeps
}

/**
 * Checks first that the folder exists. It is created by the first upload, and listing a missing folder would be logged
 * as an error.
 */
async function listUploads(owner: WorkspaceOwner): Promise<readonly WorkspaceEntry[]> {
  const listFolder = async (path: string) => (await listWorkspaceFolder(owner, path, { mayWake: false })).entries ?? [];
  const hasUploads = (await listFolder(WORKSPACE_ROOT)).some(({ path }) => path === UPLOADS_DIR);
  if (!hasUploads) return [];
  return (await listFolder(UPLOADS_DIR)).filter(({ type }) => type === "file");
}
