import { reasonOf } from "@shared/errors/reason";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import type { WorkspaceEntry } from "./workspace-requests";

const HIDDEN_WORKSPACE_ENTRIES = [".git", ".zendrel", "volume", "uploads", "node_modules"];

export type DeployState =
  | { readonly phase: "working" }
  | { readonly phase: "done"; readonly url: string }
  /** `folder` is relative to the workspace. */
  | { readonly phase: "error"; readonly folder: string; readonly message: string };

interface DeployResponse {
  readonly app?: { readonly url?: string; readonly error?: string; readonly status?: string };
}

export function deployableFolders(entries: readonly WorkspaceEntry[]): WorkspaceEntry[] {
  return entries.filter(({ type, name }) => type === "directory" && !HIDDEN_WORKSPACE_ENTRIES.includes(name));
}

/** Publishes a folder as a site. Never throws. */
export async function deployWorkspaceFolder({ botId, threadId }: WorkspaceOwner, path: string): Promise<DeployState> {
  const folder = path.replace(/^\/workspace\/?/, "");
  try {
    const { app } = await fetchLocalApi<DeployResponse>(`/api/bots/${encodeURIComponent(botId)}/deploy`, {
      method: "POST",
      json: { threadId, path: folder },
    });
    if (app?.url) return { phase: "done", url: app.url };
    return { phase: "error", folder, message: app?.error || `Deployment ${app?.status || "did not finish"}` };
  } catch (error) {
    return { phase: "error", folder, message: reasonOf(error) };
  }
}
