import { reasonOf } from "@shared/errors/reason";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import type { WorkspaceEntry } from "./workspace-requests";

const HIDDEN_WORKSPACE_ENTRIES = [".git", ".zendrel", "volume", "uploads", "node_modules"];

interface DeployResponse {
  readonly app?: { readonly url?: string; readonly error?: string; readonly status?: string };
}

export function deployableFolders(entries: readonly WorkspaceEntry[]): WorkspaceEntry[] {
  return entries.filter(({ type, name }) => type === "directory" && !HIDDEN_WORKSPACE_ENTRIES.includes(name));
}

/** Publishes a folder as a site, which may take minutes. Resolves to its address; an error names the folder. */
export async function deployWorkspaceFolder(
  { botId, threadId }: WorkspaceOwner,
  path: string,
  attemptId: string,
): Promise<string> {
  const folder = path.replace(/^\/workspace\/?/, "");
  try {
    const { app } = await fetchLocalApi<DeployResponse>(`/api/bots/${encodeURIComponent(botId)}/deploy`, {
      method: "POST",
      json: { threadId, path: folder },
      attemptId,
    });
    if (app?.url) return app.url;
    throw new Error(app?.error || `Deployment ${app?.status || "did not finish"}`);
  } catch (error) {
    throw new Error(`Deploy of ${folder || "workspace"} failed: ${reasonOf(error) || "unknown error"}`);
  }
}
