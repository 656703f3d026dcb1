import type { MessageCard } from "./card";
import type { RoutineRun } from "./routine";
import type { ToolCall } from "./tool-call";

/**
 * One row of a thread. The rows form a tree by `parentId`, of which the branch that ends at the thread's active leaf
 * is shown; those of a room are flat. This app's backend makes rows of the first three kinds. The others are
 * understood wherever a backend sends them.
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
  /** Null or missing for the first row of a thread. */
  readonly parentId?: string | null;
  /** The runtime's message that the row came from. */
  readonly turnId?: string;
  /** The row closes a turn of the bot. */
  readonly turnTerminal?: boolean;
  readonly replyToId?: string;
  /** The bot that wrote a row of a room. */
  readonly from?: MessageSender;
}

export interface MessageSender {
  readonly botId: string;
  readonly name: string;
  readonly color: string;
  /** The thread in which the bot works for the room. */
  readonly threadId?: string;
}

export interface TextMessage extends MessageRow {
  readonly kind: "text";
  readonly text: string;
  /** The bot's own words, where the shown ones differ. */
  readonly sourceText?: string;
  readonly attachments?: readonly MessageAttachment[];
  /** Given by the sender, so that its own copy can be told from a new message. */
  readonly sendId?: string;
  /** The entry of the waiting messages that this one was. */
  readonly queueId?: string;
  readonly channelMode?: "chat" | "goal";
  /** Written by the person while the bot was working; acknowledged once the bot went on after it. */
  readonly steered?: boolean;
  readonly steerAck?: boolean;
  /** "api" for a message that a program sent in the person's name. */
  readonly via?: string;
  /** Another bot wrote this message. */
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
  /** A conversation with another bot, held in a room. */
  readonly comm?: PeerExchange;
  readonly threadRef?: { readonly botId: string; readonly threadId: string; readonly title: string };
}

/** What a rule of the person did: it stopped something, or let the bot change its own setup. */
export type RuleNote =
  | { readonly kind: "blocked"; readonly text: string; readonly detail: string }
  | {
      readonly kind: "self";
      readonly text: string;
      readonly detail: string;
      /** The message that asks the bot to take the change back. */
      readonly undo?: string;
    };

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

export interface ScreenMessage extends MessageRow {
  readonly kind: "screen";
  /** Base64; dropped from older rows to save memory. */
  readonly png?: string;
  readonly mime?: string;
}

export interface SecretMessage extends MessageRow {
  readonly kind: "secret";
  readonly secret: {
    readonly label: string;
    readonly description?: string;
    readonly placeholder?: string;
    /** Where to get the key. */
    readonly helpUrl?: string;
    /** Which credential is asked for. */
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
    /** "authorizing", "connected" or "failed"; anything else counts as asked for. */
    readonly status?: string;
    readonly error?: string;
    readonly dismissed?: boolean;
    readonly resumed?: boolean;
  };
}

export interface RoutineRunMessage extends MessageRow {
  readonly kind: "routine.run";
  readonly text?: string;
  readonly routineRun: RoutineRun;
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
