import { type RefObject, useEffect, useState } from "react";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { listWorkspaceFolder, type WorkspaceEntry } from "../../files/workspace-requests";

const LISTING_INTERVAL_MS = 6000;

export interface Listing {
  /** Folders first. Undefined before the first response. */
  readonly entries?: readonly WorkspaceEntry[];
  readonly hasFailed: boolean;
}

/** Lists a folder now and on a timer while `pane` is visible, and again when `refreshes` changes. Never wakes a computer. */
export function useListing(
  { botId, threadId }: WorkspaceOwner,
  folder: string | undefined,
  pane: RefObject<HTMLElement | null>,
  refreshes: number,
): Listing {
  const [listing, setListing] = useState<Listing & { readonly folder?: string }>({ hasFailed: false });
  // biome-ignore lint/correctness/useExhaustiveDependencies: `refreshes` only triggers a new listing
  useEffect(() => {
    if (!folder) return undefined;
    let isCurrent = true;
    let isListing = false;
    const list = async () => {
      isListing = true;
      try {
        const { entries = [] } = await listWorkspaceFolder({ botId, threadId }, folder, { mayWake: false });
        if (isCurrent) setListing({ folder, entries: entries.toSorted(foldersFirst), hasFailed: false });
      } catch {
        // The entries of another folder must not stay under this one's title.
        if (isCurrent) setListing((before) => ({ ...(before.folder === folder && before), hasFailed: true }));
      }
      isListing = false;
    };
    void list();
    const stop = pollWhileVisible(() => !isListing && pane.current?.checkVisibility() && list(), LISTING_INTERVAL_MS);
    return () => {
      isCurrent = false;
      stop();
    };
  }, [botId, threadId, folder, pane, refreshes]);
  return listing;
}

function foldersFirst(one: WorkspaceEntry, other: WorkspaceEntry): number {
  return Number(other.type === "directory") - Number(one.type === "directory") || one.name.localeCompare(other.name);
}
