/** A summary as a message key with parameters, which the UI translates into the current language. */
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
  /** Whether the call succeeded; missing while it is running. */
  readonly ok?: boolean;
  /** What the call worked on, such as a path. */
  readonly summary?: string;
  /** A translatable summary, used instead of `summary` if it contains words. */
  readonly wording?: SummaryWording;
  /** The call's arguments as text to display, often JSON. */
  readonly input?: string;
  readonly output?: string;
  /** Whether `output` is complete. */
  readonly fullResult?: boolean;
  /** The tool calls that the bot's script made within this call. */
  readonly calls?: readonly SubCall[];
  /** A page that the bot serves on its computer. */
  readonly preview?: { readonly url: string; readonly label: string };
  /** The URL of a screenshot of the user's screen. */
  readonly screen?: string;
  /** For a reasoning step: its start time, until `durationMs` is known. */
  readonly startedAt?: number;
  readonly durationMs?: number;
  /** True if the step failed because the bot's engine is not set up. */
  readonly setup?: boolean;
}

export interface SubCall {
  readonly name: string;
  readonly ok?: boolean;
  readonly input?: string;
}
