import { reasonOf } from "@shared/errors/reason";
import { isDeployInProgress } from "@/lib/deployments/deployed-app";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import type { WorkspaceEntry } from "./workspace-requests";

const HIDDEN_WORKSPACE_ENTRIES = [".git", ".zendrel", "volume", "uploads", "node_modules"];

interface DeployResponse {
  readonly app?: { readonly url?: string; readonly error?: string; readonly status?: string };
}

export interface SiteDeployment {
  readonly folder: string;
  /** Undefined if the site is still being deployed. */
  readonly url: string | undefined;
}

export function deployableFolders(entries: readonly WorkspaceEntry[]): WorkspaceEntry[] {
  return entries.filter(({ type, name }) => type === "directory" && !HIDDEN_WORKSPACE_ENTRIES.includes(name));
}

/** Publishes a folder as a site, which may take minutes. An error names the folder. */
export async function deployWorkspaceFolder(
  { botId, threadId }: WorkspaceOwner,
  path: string,
): Promise<SiteDeployment> {
  const relativePath = path.replace(/^\/workspace\/?/, "");
  const folder = relativePath || "workspace";
  try {
    // Send no attempt id. The backend caches successful responses by attempt id, and the platform can report a failed
    // deployment with a success status. A retry would then get the cached failure, and nothing would be deployed.
    const { app } = await fetchLocalApi<DeployResponse>(`/api/bots/${encodeURIComponent(botId)}/deploy`, {
      method: "POST",
      json: { threadId, path: relativePath },
    });
    if (isDeployInProgress(app?.status)) return { folder, url: undefined };
    if (app?.url && app.status !== "failed") return { folder, url: app.url };
    throw new Error(app?.error || `Deployment ${app?.status || "did not finish"}`);
  } catch (error) {
    throw new Error(`Deploy of ${folder} failed: ${reasonOf(error) || "unknown error"}`);
  }
}
