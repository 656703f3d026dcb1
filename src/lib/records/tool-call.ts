/** The step behind an activity row: a tool that a bot used, a thought ("reasoning") or a "compaction". */
export interface ToolCall {
  /** As the agent runtime names it. A failed step of the backend's own is called "error:" and its text. */
  readonly name: string;
  /** A short label in words, such as "Ran command". */
  readonly spoken?: string;
  /** Missing while the tool runs, false when it failed. */
  readonly ok?: boolean;
  readonly summary?: string;
  /** Text to show; often JSON. */
  readonly input?: string;
  readonly output?: string;
  /** The output is final. */
  readonly fullResult?: boolean;
  /** What a script of the bot called in turn. */
  readonly calls?: readonly SubCall[];
  /** A page that the bot serves on its computer. */
  readonly preview?: { readonly url: string; readonly label: string };
  /** The address of a picture of the person's screen. */
  readonly screen?: string;
  /** Reasoning only: a thought has its start until its length is known. */
  readonly startedAt?: number;
  readonly durationMs?: number;
  /** The step failed because the bot's engine is not set up. */
  readonly setup?: boolean;
}

export interface SubCall {
  readonly name: string;
  readonly ok?: boolean;
  readonly input?: string;
}
