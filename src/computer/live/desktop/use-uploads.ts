import { useEffect, useState } from "react";
import { UPLOADS_FOLDER } from "@/lib/attachments/uploads-folder";
import { WORKSPACE_ROOT } from "@/lib/workspace/workspace";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { listWorkspaceFolder, type WorkspaceEntry } from "../../files/workspace-requests";
import type { PortalThread } from "./use-desktop";

/** The files in the uploads folder. Listed again when `busy` or `refreshes` changes, but never by waking a computer. */
export function useUploads({ botId, threadId, busy }: PortalThread, refreshes: number): readonly WorkspaceEntry[] {
  const [listed, setListed] = useState<{ readonly threadId: string; readonly files: readonly WorkspaceEntry[] }>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: `busy` and `refreshes` only trigger a new listing
  useEffect(() => {
    let isCurrent = true;
    listUploads({ botId, threadId }).then(
      (files) => isCurrent && setListed({ threadId, files }),
      () => {}, // The computer sleeps or cannot be reached.
    );
    return () => {
      isCurrent = false;
    };
  }, [botId, threadId, busy, refreshes]);
  return listed?.threadId === threadId ? listed.files : [];
}

/** The folder does not exist before the first upload, and listing it then would be logged as an error. */
async function listUploads(owner: WorkspaceOwner): Promise<readonly WorkspaceEntry[]> {
  const listFolder = async (path: string) => (await listWorkspaceFolder(owner, path, { mayWake: false })).entries ?? [];
  const hasUploads = (await listFolder(WORKSPACE_ROOT)).some(({ path }) => path === UPLOADS_FOLDER);
  if (!hasUploads) return [];
  return (await listFolder(UPLOADS_FOLDER)).filter(({ type }) => type === "file");
}
