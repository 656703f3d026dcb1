import type { ApprovedFolder } from "@shared/bridge/local-computer";
import { fetchLocalApi } from "@/lib/local-api/local-api";

/** Opens the system's folder picker, which shares the chosen folder with bots. Resolves to null if the user cancels. */
export async function chooseLocalFolder(current?: string): Promise<ApprovedFolder | null> {
  const { folder } = await fetchLocalApi<{ readonly folder: ApprovedFolder | null }>("/api/local-computer/folder", {
    method: "POST",
    json: { current },
  });
  return folder;
}
