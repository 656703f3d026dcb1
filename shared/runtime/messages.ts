/**
 * A message's metadata in the runtime's session protocol. Times are milliseconds since the epoch. Both ends pass
 * through fields that are not declared here.
 */
export interface RuntimeMessageInfo {
  readonly id: string;
  readonly sessionID: string;
  readonly role: "user" | "assistant";
  readonly time: { readonly created: number; readonly completed?: number };
  readonly error?: RuntimeError;
  /** The reason why the message ended. "tool-calls" means that the turn continues in another message. */
  readonly finish?: string;
  /** The id of the user message that this reply answers. Only the local platform reports it. */
  readonly promptID?: string;
  /** Whether this message is a summary, which replaces the history before it. */
  readonly summary?: boolean;
  readonly tokens?: RuntimeTokens;
  /** The cost of the message, in US dollars. */
  readonly cost?: number;
  readonly providerID?: string;
  readonly modelID?: string;
}

export interface RuntimeTokens {
  readonly input: number;
  readonly output: number;
  readonly reasoning: number;
  readonly cache: { readonly read: number; readonly write: number };
}

/** An error that ended a message. `name` is "MessageAbortedError" if the user stopped the turn. */
export interface RuntimeError {
  readonly name: string;
  readonly data?: { readonly message?: string };
}

interface PartOf<Type extends string> {
  readonly id: string;
  readonly messageID: string;
  readonly sessionID: string;
  readonly type: Type;
}

export interface RuntimeTextPart extends PartOf<"text"> {
  readonly text: string;
  /** Whether the client added this text, as opposed to text that the user wrote. */
  readonly synthetic?: boolean;
  readonly ignored?: boolean;
  readonly time?: { readonly start: number; readonly end?: number };
}

export interface RuntimeReasoningPart extends PartOf<"reasoning"> {
  readonly text: string;
  readonly time?: { readonly start: number; readonly end?: number };
}

export interface RuntimeFilePart extends PartOf<"file"> {
  readonly mime: string;
  readonly url: string;
  readonly filename?: string;
}

/** A tool call. Its status is "running" before it ends as "completed" or "error". */
export interface RuntimeToolPart extends PartOf<"tool"> {
  readonly tool: string;
  readonly callID?: string;
  readonly state: {
    readonly status: "pending" | "running" | "completed" | "error";
    readonly input?: Readonly<Record<string, unknown>>;
    readonly output?: string;
    readonly error?: string;
    readonly title?: string;
    readonly metadata?: Readonly<Record<string, unknown>>;
    readonly time?: { readonly start: number; readonly end?: number };
  };
}

export type RuntimePart = RuntimeTextPart | RuntimeReasoningPart | RuntimeFilePart | RuntimeToolPart;

export interface RuntimeMessage {
  readonly info: RuntimeMessageInfo;
  readonly parts: readonly RuntimePart[];
}
