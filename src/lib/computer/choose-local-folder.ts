import type { ApprovedFolder } from "@shared/bridge/local-computer";
import { fetchLocalApi } from "@/lib/local-api/local-api";

let isOpen = false;

/**
 * Opens the system's folder picker, which shares the chosen folder with bots. Resolves to null if the user cancels, or
 * if the picker is already open for another thread, because the folder is meant for that thread only.
 */
export async function chooseLocalFolder(current?: string): Promise<ApprovedFolder | null> {
  if (isOpen) return null;
  isOpen = true;
  try {
    const request = { method: "POST", json: { current } };
    return (await fetchLocalApi<{ readonly folder: ApprovedFolder | null }>("/api/local-computer/folder", request))
      .folder;
  } finally {
    isOpen = false;
  }
}
