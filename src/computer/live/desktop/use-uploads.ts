import { useEffect, useState } from "react";
import { UPLOADS_FOLDER } from "@/lib/attachments/uploads-folder";
import { listWorkspaceFolder, type WorkspaceEntry } from "../../files/workspace-requests";
import type { PortalThread } from "./use-desktop";

/** The files in the uploads folder. Listed again when `busy` or `refreshes` changes, but never by waking a computer. */
export function useUploads({ botId, threadId, busy }: PortalThread, refreshes: number): readonly WorkspaceEntry[] {
  const [listed, setListed] = useState<{ readonly threadId: string; readonly files: readonly WorkspaceEntry[] }>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: `busy` and `refreshes` only trigger a new listing
  useEffect(() => {
    let isCurrent = true;
    listWorkspaceFolder({ botId, threadId }, UPLOADS_FOLDER, { mayWake: false }).then(
      ({ entries = [] }) => isCurrent && setListed({ threadId, files: entries.filter(({ type }) => type === "file") }),
      () => {}, // The folder does not exist before the first upload.
    );
    return () => {
      isCurrent = false;
    };
  }, [botId, threadId, busy, refreshes]);
  return listed?.threadId === threadId ? listed.files : [];
}
