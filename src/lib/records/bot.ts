import type { ApprovalMode, ApprovalRules } from "./approval";
import type { ComputerPlace } from "./computer";
import type { ChatMessage } from "./message";
import type { ModelSelection } from "./model-selection";
import type { Activity, Task } from "./task";

/** A bot as the interface sees it, with the messages of its current thread. */
export interface Bot {
  readonly id: string;
  /** The current thread; empty while the bot has none. */
  readonly threadId: string;
  /** Newest first. The current thread may be missing when it belongs to a room. */
  readonly tasks: readonly Task[];
  /** The folders that threads are filed in. */
  readonly projects: readonly ThreadFolder[];

  readonly name: string;
  readonly title: string;
  readonly description: string;
  /** The standing instructions; missing until the bot's agent has been loaded. */
  readonly soul?: string;

  readonly color: string;
  readonly mascotBody: string;
  readonly mascotStyle: "plush" | null;
  readonly mascotExpression: string | null;
  readonly mascotProp: string | null;
  readonly avatarUrl: string | null;
  readonly avatarCrop?: string;

  readonly modelSelection: ModelSelection;
  readonly computer?: ComputerPlace;
  readonly cloudBackend?: "box" | "vps";
  readonly composio: boolean;
  readonly browser: boolean;

  /** Missing where a thread settles it by `autoApprove` alone. */
  readonly approvalMode?: ApprovalMode;
  readonly autoApprove: boolean;
  /** Tools that are never asked about again. */
  readonly alwaysAllow: readonly string[];
  readonly approvalRules: ApprovalRules;

  readonly notifications: boolean;
  readonly speakReplies: boolean;
  readonly voice?: string;
  /** The bot carries on by itself while steps of its plan are open. */
  readonly keepGoing: boolean;

  readonly pinned?: boolean;
  /** Archived: out of every list. */
  readonly hidden?: boolean;
  /** The team it is filed under. */
  readonly section?: string;
  /** Leads its team. At most one bot of a team carries this. */
  readonly chiefOfStaff?: boolean;

  /** One of its threads holds a reply that the person has not seen. */
  readonly unread: boolean;
  readonly busy: boolean;
  readonly activity: Activity;
  readonly createdAt: number;

  /** Every row of the current thread, side branches included; `activeLeafId` ends the branch that is shown. */
  readonly messages: readonly ChatMessage[];
  readonly activeLeafId: string | null;
  /** Older messages can be loaded. */
  readonly hasMore: boolean;

  /** These two are known only for a bot that is seen through one of its threads. */
  readonly pinnedMessageId?: string;
  readonly turnStartedAt?: number | null;
}

export interface ThreadFolder {
  readonly id: string;
  readonly name: string;
  readonly emoji?: string;
}
