import type { ApprovalMode, ApprovalRules } from "./approval";
import type { ComputerPlace } from "./computer";
import type { ChatMessage } from "./message";
import type { ModelSelection } from "./model-selection";
import type { Activity, Task } from "./task";

/** A bot as the UI sees it, with the messages of its current thread. */
export interface Bot {
  readonly id: string;
  /** The current thread; empty if the bot has none. */
  readonly threadId: string;
  /** Newest first. The current thread may be missing when it belongs to a room. */
  readonly tasks: readonly Task[];
  /** The bot's thread folders. */
  readonly projects: readonly ThreadFolder[];

  readonly name: string;
  readonly title: string;
  readonly description: string;
  /** The bot's standing instructions; missing until its agent has loaded. */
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
  /** Whether Auto may create or wake the user's own server. */
  readonly autoStartVps?: boolean;
  readonly composio: boolean;
  readonly browser: boolean;
  /** A saved browser profile's id, or "guest" for a temporary one. Missing or null for the bot's own browser. */
  readonly browserProfile?: string | null;

  /** Missing if the thread only has `autoApprove`. */
  readonly approvalMode?: ApprovalMode;
  readonly autoApprove: boolean;
  /** Tools that are allowed without asking. */
  readonly alwaysAllow: readonly string[];
  readonly approvalRules: ApprovalRules;

  readonly notifications: boolean;
  readonly speakReplies: boolean;
  readonly voice?: string;
  /** Whether the bot continues automatically while its plan has open steps. */
  readonly keepGoing: boolean;

  readonly pinned?: boolean;
  /** Archived bots are hidden from every list. */
  readonly hidden?: boolean;
  /** The name of the bot's team. */
  readonly section?: string;
  /** Whether the bot leads its team. A team has at most one lead. */
  readonly chiefOfStaff?: boolean;
  /** Further teams whose bots the lead may coordinate; "" is the unnamed one. */
  readonly managedSections?: readonly string[];

  /** Whether any of its threads has an unread reply. */
  readonly unread: boolean;
  readonly busy: boolean;
  readonly activity: Activity;
  readonly createdAt: number;

  /** All messages of the current thread, including side branches. `activeLeafId` is the end of the visible branch. */
  readonly messages: readonly ChatMessage[];
  readonly activeLeafId: string | null;
  /** Whether older messages can be loaded. */
  readonly hasMore: boolean;

  /** This field and `turnStartedAt` are set only by `taskView`. */
  readonly pinnedMessageId?: string;
  readonly turnStartedAt?: number | null;
}

export interface ThreadFolder {
  readonly id: string;
  readonly name: string;
  readonly emoji?: string;
}
