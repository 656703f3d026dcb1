/**
 * The folder on the computer through which Orvane Code and the phone talk. The computer writes its state, the shared
 * chats, the results of commands and media ("d2p"); the phone writes commands and photos ("p2d").
 */

export interface RemoteFile {
  /** The file's path segments, relative to the remote folder. */
  readonly path: readonly string[];
  /**
   * The name under which the file is authenticated, so that a file that was moved or copied to another place cannot be
   * decrypted.
   */
  readonly logicalName: string;
}

/** Matches command ids and upload ids, which `timeOrderedId` creates. */
export const TIME_ID_PATTERN = /^[0-9A-HJKMNP-TV-Z]{26}$/;
/** Matches media ids, which the computer creates. */
export const HEX32_PATTERN = /^[\da-f]{32}$/;
/** Matches the `file` member of an `IdeAgentSummary`. */
export const AGENT_FILE_PATTERN = /^agents\/[\w-]{1,96}\.json$/;

export const STATE_FILE: RemoteFile = { path: ["state.json"], logicalName: "state" };

/** The file with a chat's transcript. `file` must match `AGENT_FILE_PATTERN`. */
export function agentFile(file: string, agentId: string): RemoteFile {
  return { path: file.split("/"), logicalName: `agent:${agentId}` };
}

export function commandFile(commandId: string): RemoteFile {
  return { path: ["inbox", `${commandId}.json`], logicalName: `inbox:${commandId}` };
}

export function resultFile(commandId: string): RemoteFile {
  return { path: ["outbox", `${commandId}.json`], logicalName: `outbox:${commandId}` };
}

export function uploadFile(uploadId: string, chunk: number): RemoteFile {
  return { path: ["upload", `${uploadId}.${chunk}.json`], logicalName: `upload:${uploadId}:${chunk}` };
}

export function mediaFile(mediaId: string): RemoteFile {
  return { path: ["media", `${mediaId}.json`], logicalName: `media:${mediaId}` };
}

export function mediaChunkFile(mediaId: string, chunk: number): RemoteFile {
  return { path: ["media", `${mediaId}.${chunk}.json`], logicalName: `media:${mediaId}:${chunk}` };
}

/**
 * Joins path segments with the separator of the computer that has the folder, which may run another operating system
 * than this one.
 */
export function joinPath(root: string, ...parts: readonly string[]): string {
  const separator = /^[a-z]:\\/i.test(root) && !root.includes("/") ? "\\" : "/";
  return [root.replace(/[\\/]+$/, ""), ...parts].join(separator);
}
