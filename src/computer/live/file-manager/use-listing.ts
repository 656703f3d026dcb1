import { type RefObject, useCallback, useEffect } from "react";
import { useLoading } from "@/lib/loading/use-loading";
import { pollInTurn } from "@/lib/polling/poll-in-turn";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { listWorkspaceFolder, type WorkspaceEntry } from "../../files/workspace-requests";

const LISTING_INTERVAL_MS = 6000;

export interface Listing {
  /** Folders first. Undefined before the first response. */
  readonly entries?: readonly WorkspaceEntry[];
  readonly hasFailed: boolean;
}

/** Lists a folder now, on a timer while `pane` is visible, and when `refreshes` changes. Never wakes a computer. */
export function useListing(
  { botId, threadId }: WorkspaceOwner,
  folder: string | undefined,
  pane: RefObject<HTMLElement | null>,
  refreshes: number,
): Listing {
  const load = useCallback(async () => {
    if (!folder) return undefined;
    const { entries = [] } = await listWorkspaceFolder({ botId, threadId }, folder, { mayWake: false });
    return entries.toSorted(foldersFirst);
  }, [botId, threadId, folder]);
  const { loaded, reload } = useLoading(load, { isEnabled: false });
  // biome-ignore lint/correctness/useExhaustiveDependencies: `refreshes` only triggers a new listing
  useEffect(() => {
    let isFirst = true;
    return pollInTurn(async () => {
      if (isFirst || pane.current?.checkVisibility()) await reload();
      isFirst = false;
      return LISTING_INTERVAL_MS;
    });
  }, [reload, pane, refreshes]);
  return { entries: loaded.value, hasFailed: loaded.status === "failed" };
}

function foldersFirst(one: WorkspaceEntry, other: WorkspaceEntry): number {
  return Number(other.type === "directory") - Number(one.type === "directory") || one.name.localeCompare(other.name);
}
