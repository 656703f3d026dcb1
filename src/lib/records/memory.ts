/** The responses of `/api/bots/:id/memory`. Paths in responses are absolute; requests may use bare file names. */

export interface MemoryOverview {
  readonly botId: string;
  /** The absolute path of the memory folder. */
  readonly workspacePath: string;
  readonly index: MemoryIndexStats;
  readonly topics: readonly MemoryFileEntry[];
  readonly logs: readonly MemoryFileEntry[];
  /** False if the memory could not be read, because the bot has no computer or its computer is asleep. */
  readonly canRevert: boolean;
  readonly revertUnavailableReason: string;
}

/** The size of `MEMORY.md`, and how much of it the agent loads into a turn. */
export interface MemoryIndexStats {
  readonly lines: number;
  readonly bytes: number;
  readonly maxLines: number;
  readonly maxBytes: number;
  readonly loadedLines: number;
  readonly loadedBytes: number;
  readonly truncated: boolean;
  readonly hash: string;
}

export interface MemoryFileEntry {
  readonly path: string;
  readonly name: string;
  /** The file's size; 0 if unknown. */
  readonly bytes: number;
  /** When the file was last changed; 0 if unknown. */
  readonly modifiedAt: number;
}

export interface MemoryDocument {
  readonly path: string;
  readonly text: string;
  /** The hash of the content. Send it back as `expectedHash`, so that a save cannot overwrite a newer version. */
  readonly hash: string;
  readonly exists: boolean;
}
