/**
 * The folder on the computer through which Orvane Code and the phone talk. The computer writes its state, the shared
 * chats, the results of commands and media ("d2p"); the phone writes commands and photos ("p2d").
 */

export interface RemoteFile {
  /** Below the folder. */
  readonly path: readonly string[];
  /** Part of the seal, so that a file which was moved or copied to another place does not open. */
  readonly logicalName: string;
}

/** Command ids and upload ids: see `timeOrderedId`. */
export const TIME_ID_PATTERN = /^[0-9A-HJKMNP-TV-Z]{26}$/;
/** Media ids, which the computer chooses. */
export const HEX32_PATTERN = /^[\da-f]{32}$/;
/** The `file` of an `IdeAgentSummary`. */
export const AGENT_FILE_PATTERN = /^agents\/[\w-]{1,96}\.json$/;

export const STATE_FILE: RemoteFile = { path: ["state.json"], logicalName: "state" };

/** `file` matches `AGENT_FILE_PATTERN`. */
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

/** Joins with the separator of the computer that has the folder, which need not be this one. */
export function joinPath(root: string, ...parts: readonly string[]): string {
  const separator = /^[a-z]:\\/i.test(root) && !root.includes("/") ? "\\" : "/";
  return [root.replace(/[\\/]+$/, ""), ...parts].join(separator);
}
