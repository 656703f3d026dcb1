import type { PermissionCard } from "./permission-card";

/** The maximum length of a prompt, with the note about the selection. The shell cuts off the rest. */
export const MAX_PROMPT_LENGTH = 40_000;

/** The error for a prompt whose chat is at work in Code. A new chat would change the same files at the same time. */
export const BUSY_IN_CODE =
  "This chat is still working or waiting for your answer in Code. Answer it, wait or stop it there, then send again.";

/** A prompt for an agent that works in the design's folder. */
export interface DesignPromptInput {
  readonly folder: string;
  /** The id of the engine that runs the turn. */
  readonly agent: string;
  readonly model: string;
  /** The page's own id for the turn, at most 64 characters. Each event of the turn repeats it. */
  readonly request: string;
  readonly thinking: string | null;
  readonly prompt: string;
  /** The chat to continue; null starts a new one. */
  readonly sessionId: string | null;
  readonly images: readonly PromptPicture[];
  /** The selected board's name, used as the title of a new chat. */
  readonly title: string | null;
  /** Whether the agent works without asking the user for permission. */
  readonly auto: boolean;
}

export interface PromptPicture {
  /** The image data, in base64. */
  readonly data: string;
  readonly mimeType: string;
}

export type StepKind = "web" | "read" | "write" | "run" | "other";

export type StepStatus = "running" | "completed" | "failed" | "canceled";

/** A tool call, summarised in a few words. Each change of its status is an event with the same id. */
export interface DesignAgentStep {
  readonly label: string;
  readonly id?: string;
  readonly kind?: StepKind;
  readonly status?: StepStatus;
  /** The name of the file that the step reads, also to edit a part of it. Not set if it replaces the whole file. */
  readonly readsFile?: string | undefined;
}

export type RunEvent =
  | { readonly type: "started"; readonly sessionId: string | null }
  /** The chat that was created for the run. */
  | { readonly type: "session"; readonly sessionId: string }
  /** With `delta`, the text is a chunk to append; without, it is a paragraph of its own. */
  | { readonly type: "text"; readonly text: string; readonly delta?: true }
  | ({ readonly type: "step" } & DesignAgentStep)
  | {
      readonly type: "permission";
      readonly requestId: string;
      readonly title: string;
      readonly detail: string;
      readonly card: PermissionCard;
    }
  /** A permission request was answered or withdrawn. */
  | { readonly type: "permission-resolved"; readonly requestId: string }
  /** The last event of a run. `sessionId` is the chat that a follow-up continues; `error` is "Stopped" after a stop. */
  | { readonly type: "done"; readonly sessionId: string | null; readonly error: string | null };

/** An event of one run. It may arrive before `prompt` has resolved to the run's id. */
export type DesignAgentEvent = RunEvent & { readonly runId: string; readonly request?: string };

/** A turn that is running, or that ended before any page showed its end. */
export interface DesignAgentTurn {
  readonly runId: string;
  readonly request: string;
  readonly engine: string;
  readonly startedAt: number;
  /** The prompt as the user typed it. */
  readonly prompt: string;
  /** The chat that the turn continues; null for a new one. */
  readonly sessionId: string | null;
  /** All events of the turn so far, with consecutive chunks of text joined. */
  readonly events: readonly DesignAgentEvent[];
}

export interface DesignChatReference {
  readonly folder: string;
  readonly engine: string;
  readonly sessionId: string;
}

export type DesignHistoryTurn =
  | { readonly role: "user"; readonly text: string }
  | { readonly role: "agent"; readonly text: string; readonly steps: readonly DesignAgentStep[] };
