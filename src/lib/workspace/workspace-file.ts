import { fetchLocalApi } from "@/lib/local-api/local-api";

const READ_TIMEOUT_MS = 60_000;

/** A file read from a bot's computer. */
export interface WorkspaceFile {
  readonly path: string;
  readonly content?: string;
  /** The kind of content; "text" for a text file. */
  readonly type?: string;
  /** The encoding of `content`: "base64" for a binary file. */
  readonly encoding?: string;
  readonly mimeType?: string;
}

/** The bot and thread whose computer is accessed. */
export interface WorkspaceOwner {
  readonly botId: string;
  readonly threadId: string;
}

export interface WorkspaceReadOptions {
  readonly timeoutMs?: number;
  /** Whether the request may wake a stopped computer. Set it to false for a read that the user did not ask for. */
  readonly mayWake?: boolean;
}

export function readWorkspaceFile(
  owner: WorkspaceOwner,
  path: string,
  { timeoutMs = READ_TIMEOUT_MS, mayWake = true }: WorkspaceReadOptions = {},
): Promise<WorkspaceFile> {
  return fetchLocalApi(workspaceUrl(owner, "/file", { path, ...(!mayWake && { wake: "0" }) }), { timeoutMs });
}

/** Builds the URL of a workspace route, such as "/upload". */
export function workspaceUrl(
  { botId, threadId }: WorkspaceOwner,
  route: string,
  query: Record<string, string>,
): string {
  return `/api/bots/${encodeURIComponent(botId)}/workspace${route}?${new URLSearchParams({ threadId, ...query })}`;
}
