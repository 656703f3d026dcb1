import { fetchLocalApi } from "@/lib/local-api/local-api";

const READ_TIMEOUT_MS = 60_000;

/** A file read from a bot's computer. */
export interface WorkspaceFile {
  readonly path: string;
  readonly content?: string;
  /** "text" for a text file. */
  readonly type?: string;
  /** "base64" for a binary file. */
  readonly encoding?: string;
  readonly mimeType?: string;
}

/** Identifies a thread's computer. */
export interface WorkspaceOwner {
  readonly botId: string;
  readonly threadId: string;
}

export function readWorkspaceFile({ botId, threadId }: WorkspaceOwner, path: string): Promise<WorkspaceFile> {
  const query = new URLSearchParams({ threadId, path });
  return fetchLocalApi(`/api/bots/${encodeURIComponent(botId)}/workspace/file?${query}`, {
    timeoutMs: READ_TIMEOUT_MS,
  });
}
