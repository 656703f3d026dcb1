import type { ApprovalMode } from "./approval";
import type { ComputerExecution, ComputerPlace } from "./computer";
import type { ModelSelection } from "./model-selection";

/** What a bot or a thread is doing. "waiting-on-you" stands while a request of it is open. */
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
  /** Present exactly while the thread is archived. */
  readonly archivedAt?: number;
  readonly pinnedMessageId?: string;
  /** The folder that the thread is filed in; it may have been deleted since. */
  readonly projectId?: string;

  readonly modelSelection?: ModelSelection;
  readonly approvalMode?: ApprovalMode;
  readonly autoApprove?: boolean;
  readonly alwaysAllow?: readonly string[];

  /** The state of the thread's computer in the platform's own words, such as "running" or "stopped". */
  readonly computerStatus?: string;
  readonly surface?: ComputerPlace;
  /** Only for a thread that works on a computer of the person. */
  readonly execution?: ComputerExecution;
  /** The working folder on that computer. */
  readonly cwd?: string | null;

  /** Missing for the person's own threads. Runs of routines and webhooks are "automated". */
  readonly ownership?: "automated" | "shared";
  readonly automatedBy?: string;
  readonly sharedBy?: string;

  readonly usage?: ThreadUsage;
  readonly turnStartedAt?: number;

  /** The bots that opened and closed the thread, where a backend tells it. */
  readonly openedBy?: { readonly name: string };
  readonly closedBy?: { readonly name: string };
}

/** Token counts of a thread. `input` includes what came from the cache, which `cachedInput` counts alone. */
export interface ThreadUsage extends TurnUsage {
  readonly turns: number;
  readonly lastTurn?: TurnUsage;
  readonly context?: { readonly tokens: number; readonly window?: number };
}

export interface TurnUsage {
  readonly input: number;
  readonly output: number;
  readonly cachedInput?: number;
  /** In US dollars; missing when the runtime reports none. */
  readonly costUsd?: number;
}
