import type { ApprovalMode } from "./approval";
import type { ComputerExecution, ComputerPlace } from "./computer";
import type { ModelSelection } from "./model-selection";

/** What a bot or thread is doing. "waiting-on-you" means that it has an open request. */
export type Activity = "working" | "waiting-on-you" | "idle";

/**
 * One thread of a bot. Settings that are missing here follow the bot's.
 * All times are milliseconds since the epoch.
 */
export interface Task {
  readonly threadId: string;
  readonly title: string;
  readonly createdAt: number;
  readonly updatedAt: number;
  readonly busy: boolean;
  readonly activity: Activity;
  readonly unread?: boolean;
  /** When the thread was archived; missing if it is not archived. */
  readonly archivedAt?: number;
  readonly pinnedMessageId?: string;
  /** The id of the thread's folder, which may have been deleted since. */
  readonly projectId?: string;

  readonly modelSelection?: ModelSelection;
  readonly approvalMode?: ApprovalMode;
  readonly autoApprove?: boolean;
  readonly alwaysAllow?: readonly string[];

  /** The platform's status of the thread's computer, such as "running" or "stopped". */
  readonly computerStatus?: string;
  readonly surface?: ComputerPlace;
  /** Where the thread runs, if that is one of the user's computers. */
  readonly execution?: ComputerExecution;
  /** The working directory on that computer. */
  readonly cwd?: string | null;

  /**
   * Who started the thread: "automated" for runs of routines and webhooks, "shared" for another user. Missing for the
   * user's own threads.
   */
  readonly ownership?: "automated" | "shared";
  readonly automatedBy?: string;
  readonly sharedBy?: string;

  /** Set if the bot works for a room in this thread, so that the room's other members can prompt it here. */
  readonly isForRoom?: boolean;

  readonly usage?: ThreadUsage;
  readonly turnStartedAt?: number;

  /** The bots that opened and closed the thread, if the backend reports them. */
  readonly openedBy?: { readonly name: string };
  readonly closedBy?: { readonly name: string };
}

/** A thread's token counts. `input` includes `cachedInput`. */
export interface ThreadUsage extends TurnUsage {
  /**
   * The number of model requests, counted like the platform's usage history: a prompt with tool steps makes several.
   */
  readonly turns: number;
  /** Whether more has been used, by older messages that are not loaded or by replies that edits have replaced. */
  readonly isPartial?: boolean;
  /** The usage of the latest prompt, including all steps of its answer, and the model that answered. */
  readonly lastTurn?: TurnUsage & { readonly model?: string };
  readonly context?: { readonly tokens: number; readonly window?: number };
}

export interface TurnUsage {
  readonly input: number;
  readonly output: number;
  readonly cachedInput?: number;
  /** The cost in US dollars; missing if the runtime reports none. */
  readonly costUsd?: number;
}
