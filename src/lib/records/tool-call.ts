/** A summary that the page puts into words, in the chosen language. */
export interface SummaryWording {
  readonly key: `toolDetail.${"at" | "element" | "character" | "characters" | "steps" | "stillWorking" | "foundIn"}`;
  readonly values?: Readonly<Record<string, string | number>>;
}

/** The step in an activity message: a tool call, "reasoning" or a "compaction". */
export interface ToolCall {
  /** The runtime's name for the tool. A failure in the backend itself is named "error:" followed by its message. */
  readonly name: string;
  /** A short human-readable label, such as "Ran command". */
  readonly spoken?: string;
  /** Missing while the tool runs, false when it failed. */
  readonly ok?: boolean;
  /** What the call worked on, such as a path. */
  readonly summary?: string;
  /** Present instead of `summary` if that needs words. */
  readonly wording?: SummaryWording;
  /** Text to show; often JSON. */
  readonly input?: string;
  readonly output?: string;
  /** Whether `output` is final. */
  readonly fullResult?: boolean;
  /** The nested calls that the bot's script made. */
  readonly calls?: readonly SubCall[];
  /** A page that the bot serves on its computer. */
  readonly preview?: { readonly url: string; readonly label: string };
  /** The URL of a screenshot of the user's screen. */
  readonly screen?: string;
  /** Reasoning only: `startedAt` is set until `durationMs` is known. */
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
