import type { MessageCard } from "./card";
import type { RoutineRun } from "./routine";
import type { ToolCall } from "./tool-call";

/**
 * One message of a thread. Messages form a tree by `parentId`, and the branch ending at the active leaf is shown; a
 * room's messages are flat. The in-page backend creates only the first three kinds, but the UI renders all of them.
 */
export type ChatMessage =
  | TextMessage
  | ActivityMessage
  | OptionsMessage
  | ScreenMessage
  | SecretMessage
  | ConnectorMessage
  | RoutineRunMessage
  | GoalRunMessage
  | DigestMessage
  | CompactionMessage;

interface MessageRow {
  readonly id: string;
  readonly role: "user" | "bot";
  readonly at: number;
  /** The id of the previous message in the branch. Null or missing for a thread's first message. */
  readonly parentId?: string | null;
  /** The id of the runtime message that this message was created from. */
  readonly turnId?: string;
  /** Whether this is the last message of the bot's turn. */
  readonly turnTerminal?: boolean;
  /** When the turn ended, on its last message. `at` is when the bot began to write that one. */
  readonly endedAt?: number;
  readonly replyToId?: string;
  /** In a room, the bot that wrote the message. */
  readonly from?: MessageSender;
}

export interface MessageSender {
  readonly botId: string;
  readonly name: string;
  readonly color: string;
  /** The id of the thread in which the bot works for the room. */
  readonly threadId?: string;
}

export interface TextMessage extends MessageRow {
  readonly kind: "text";
  readonly text: string;
  /** The bot's original text, if the displayed text differs. */
  readonly sourceText?: string;
  readonly attachments?: readonly MessageAttachment[];
  /** An id that the sender sets, to match the message with its optimistic copy. */
  readonly sendId?: string;
  /** The id of the runtime message that this one replaces. Set only if the page was closed during an edit. */
  readonly replaces?: string;
  /** The id that this message had while it was queued. */
  readonly queueId?: string;
  readonly channelMode?: "chat" | "goal";
  /**
   * `steered`: the user sent the message while the bot was working. `steerAck`: the bot has continued its work since.
   */
  readonly steered?: boolean;
  readonly steerAck?: boolean;
  /** How the message was sent; "api" if a program sent it on the user's behalf. */
  readonly via?: string;
  /** The bot that wrote this message, if it was not the user. */
  readonly peerAsk?: { readonly botId: string; readonly name: string; readonly unattended?: boolean };
}

export interface MessageAttachment {
  readonly kind: "image";
  readonly path: string;
  readonly mime?: string;
}

export interface ActivityMessage extends MessageRow {
  readonly kind: "activity";
  readonly tool: ToolCall;
  readonly ruleNote?: RuleNote;
  /** A summary of a conversation with another bot, which took place in a room. */
  readonly comm?: PeerExchange;
  readonly threadRef?: { readonly botId: string; readonly threadId: string; readonly title: string };
}

/** A note that one of the user's rules blocked an action, or let the bot change its own setup. */
export type RuleNote =
  | {
      readonly kind: "blocked";
      /**
       * The text in the language that was current when the note was added, as is `detail`. `wording` can be translated.
       */
      readonly text: string;
      readonly detail: string;
      readonly wording: NoteWording;
    }
  | {
      readonly kind: "self";
      readonly text: string;
      readonly detail: string;
      /** A prompt that asks the bot to undo the change. */
      readonly undo?: string;
    };

/** The message keys and values of a note, from which the UI creates its text in the current language. */
export interface NoteWording {
  readonly text: `ruleNote.${"refused" | "blocked" | "modelGone"}`;
  readonly detail: `ruleNote.${"carryOn" | "sendAgain"}`;
  readonly values: Readonly<Record<string, string>>;
}

export interface PeerExchange {
  readonly groupId: string;
  readonly withBotId: string;
  readonly withName: string;
  readonly withColor: string;
  readonly threadId?: string;
}

export interface OptionsMessage extends MessageRow {
  readonly kind: "options";
  readonly card: MessageCard;
}

interface ScreenMessage extends MessageRow {
  readonly kind: "screen";
  /** The screenshot in base64. Older messages lose it to save memory. */
  readonly png?: string;
  readonly mime?: string;
}

export interface SecretMessage extends MessageRow {
  readonly kind: "secret";
  readonly secret: {
    readonly label: string;
    readonly description?: string;
    readonly placeholder?: string;
    /** The URL of a page that explains where to get the key. */
    readonly helpUrl?: string;
    /** The name of the requested credential. */
    readonly target: string;
    readonly error?: string;
    readonly provided?: boolean;
    readonly dismissed?: boolean;
    readonly resumed?: boolean;
  };
}

export interface ConnectorMessage extends MessageRow {
  readonly kind: "connector";
  readonly connector: {
    readonly label: string;
    readonly description?: string;
    /**
     * The connection's status: "authorizing", "connected" or "failed". Any other value means that it was only
     * requested.
     */
    readonly status?: string;
    readonly error?: string;
    readonly dismissed?: boolean;
    readonly resumed?: boolean;
  };
}

export interface RoutineRunMessage extends MessageRow {
  readonly kind: "routine.run";
  readonly text?: string;
  readonly routineRun?: RoutineRun;
}

export interface GoalRunMessage extends MessageRow {
  readonly kind: "goal.run";
  readonly text?: string;
  readonly goalRun?: GoalRun;
}

export interface GoalRun {
  readonly status:
    | "working"
    | "completed"
    | "needs-input"
    | "blocked"
    | "limit-reached"
    | "paused"
    | "stopped"
    | "failed";
  readonly goal?: string;
  readonly detail?: string;
  readonly turnCount?: number;
  readonly maxTurns?: number;
  readonly coordinatorName?: string;
}

export interface DigestMessage extends MessageRow {
  readonly kind: "digest";
  readonly text?: string;
  readonly digest: {
    readonly toolCalls?: number;
    readonly tools?: readonly { readonly name: string; readonly count: number }[];
    readonly toolsDropped?: boolean;
    readonly files?: {
      readonly changed: readonly string[];
      readonly added: readonly string[];
      readonly deleted: readonly string[];
      readonly truncated?: number;
    };
    readonly memory?: readonly { readonly kind: string }[];
  };
}

export interface CompactionMessage extends MessageRow {
  readonly kind: "compaction";
  readonly compaction: { readonly summary: string };
}
