import type { ApprovalMode, ApprovalRules } from "./approval";
import type { ComputerPlace } from "./computer";
import type { ChatMessage } from "./message";
import type { ModelSelection } from "./model-selection";
import type { Activity, Task } from "./task";

/** A bot as the UI sees it, with the messages of its current thread. */
export interface Bot {
  readonly id: string;
  /** The current thread's id; empty if the bot has no thread. */
  readonly threadId: string;
  /** The bot's threads, newest first. The current thread may be missing if it belongs to a room. */
  readonly tasks: readonly Task[];
  /** The bot's thread folders. */
  readonly projects: readonly ThreadFolder[];

  readonly name: string;
  readonly title: string;
  /** The title that the user has entered. Without one, `title` follows the bot's description or model. */
  readonly ownTitle?: string;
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
  /** Whether the "auto" computer setting may create or wake the user's own server. */
  readonly autoStartVps?: boolean;
  readonly composio: boolean;
  readonly browser: boolean;
  /** The id of a saved browser profile, or "guest" for a temporary one. Missing or null for the bot's own profile. */
  readonly browserProfile?: string | null;

  /** The bot's approval level. Missing in older records, which only have `autoApprove`. */
  readonly approvalMode?: ApprovalMode;
  readonly autoApprove: boolean;
  /** The names of tools that are allowed without asking. */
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
  /** Further teams whose bots the lead may coordinate; "" is the unnamed team. */
  readonly managedSections?: readonly string[];

  /** Whether any of the bot's threads has an unread reply. */
  readonly unread: boolean;
  readonly busy: boolean;
  readonly activity: Activity;
  readonly createdAt: number;

  /** All messages of the current thread, including side branches. The visible branch ends at `activeLeafId`. */
  readonly messages: readonly ChatMessage[];
  readonly activeLeafId: string | null;
  /** Whether the backend has older messages that are not loaded yet. */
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
