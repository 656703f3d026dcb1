import type { Bot } from "./bot";
import type { ComputerAsk, ComputerControlState } from "./computer";
import type { Configuration } from "./config";
import type { Group } from "./group";
import type { ChatMessage } from "./message";
import type { ThreadNotification } from "./notification";
import type { Routine, RoutineRun } from "./routine";
import type { RuntimeEvent } from "./runtime-event";
import type { Webhook, WebhookAttempt } from "./webhook";

/** An event from the in-page backend to the UI. Frames carry whole records, not diffs. */
export type StreamFrame =
  /** The first frame of every stream. If `resumed` is false, the client has missed frames and must reload its state. */
  | { readonly kind: "hello"; readonly resumed: boolean }
  | { readonly kind: "ping"; readonly at: number }
  | { readonly kind: "bot"; readonly bot: Bot }
  | { readonly kind: "bot.deleted"; readonly botId: string }
  | { readonly kind: "message"; readonly threadId: string; readonly message: ChatMessage }
  /** Replaces the message that has the same id. */
  | { readonly kind: "message.patch"; readonly threadId: string; readonly message: ChatMessage }
  | { readonly kind: "thread"; readonly threadId: string; readonly activeLeafId: string }
  | { readonly kind: "group"; readonly group: Group }
  | { readonly kind: "group.deleted"; readonly groupId: string }
  /** Whether a thread's computer is starting ("provisioning"); any other state ends that. */
  | {
      readonly kind: "computer";
      readonly botId: string;
      readonly threadId: string;
      readonly state: "provisioning" | "waking" | "stopped";
    }
  | { readonly kind: "computer-ask"; readonly ask: ComputerAsk }
  | { readonly kind: "computer-ask.done"; readonly id: string }
  | ({ readonly kind: "config" } & Configuration)
  | { readonly kind: "sections"; readonly sections: readonly string[] }
  | { readonly kind: "routine"; readonly routine: Routine }
  | { readonly kind: "routine.deleted"; readonly routineId: string }
  | { readonly kind: "routine.run"; readonly run: RoutineRun }
  | { readonly kind: "webhook"; readonly webhook: Webhook }
  | { readonly kind: "webhook.deleted"; readonly webhookId: string }
  | { readonly kind: "notify"; readonly notification: ThreadNotification }
  | { readonly kind: "runtime"; readonly event: RuntimeEvent }
  | UnsentFrame;

/** Frames that the client supports although the in-page backend never sends them. */
type UnsentFrame =
  | { readonly kind: "bot.queued"; readonly queues: QueuedMessages }
  | { readonly kind: "webhook.attempt"; readonly attempt: WebhookAttempt }
  | {
      readonly kind: "screen";
      readonly botId: string;
      readonly threadId: string;
      readonly png: string;
      readonly mime?: string;
    }
  | ({ readonly kind: "computer-control"; readonly botId: string } & ComputerControlState);

/** Messages queued behind a running turn, by thread id. */
export type QueuedMessages = Readonly<Record<string, readonly QueuedMessage[]>>;

export interface QueuedMessage {
  readonly queueId: string;
  readonly text: string;
  /** Why the messages are queued; "capacity" if the bot has reached its limit of concurrent threads. */
  readonly reason?: string;
}

/** A frame and its sequence number in the page's stream, as a decimal string. */
export interface StreamEnvelope {
  readonly cursor: string;
  readonly frame: StreamFrame;
}

/** An event of the page's stream. Its `data` is the JSON of the frame and its cursor. */
export interface FrameEvent extends MessageEvent<string> {
  /** The parsed frame. Missing if the stream comes over the network. */
  readonly frame?: StreamFrame;
}
