import type { Bot } from "./bot";
import type { ComputerAsk, ComputerControlState } from "./computer";
import type { Configuration } from "./config";
import type { Group } from "./group";
import type { ChatMessage } from "./message";
import type { ThreadNotification } from "./notification";
import type { Routine, RoutineRun } from "./routine";
import type { RuntimeEvent } from "./runtime-event";
import type { Webhook, WebhookAttempt } from "./webhook";

/** One change that the in-page backend tells the interface about. Records are carried whole. */
export type StreamFrame =
  /** The first frame of every stream. Unless it resumed, the reader has missed frames and must load anew. */
  | { readonly kind: "hello"; readonly resumed: boolean }
  | { readonly kind: "ping"; readonly at: number }
  | { readonly kind: "bot"; readonly bot: Bot }
  | { readonly kind: "bot.deleted"; readonly botId: string }
  | { readonly kind: "message"; readonly threadId: string; readonly message: ChatMessage }
  /** The message takes the place of the row with its id. */
  | { readonly kind: "message.patch"; readonly threadId: string; readonly message: ChatMessage }
  | { readonly kind: "thread"; readonly threadId: string; readonly activeLeafId: string }
  | { readonly kind: "group"; readonly group: Group }
  | { readonly kind: "group.deleted"; readonly groupId: string }
  /** "provisioning" while the computer starts; both other states end that. */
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

/** Understood by the reader, though this app's backend sends none of them. */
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

/** Messages that wait behind a running turn, by thread id. */
export type QueuedMessages = Readonly<Record<string, readonly QueuedMessage[]>>;

export interface QueuedMessage {
  readonly queueId: string;
  readonly text: string;
  /** "capacity" when the bot has no free thread to run it in. */
  readonly reason?: string;
}

/** A frame with its number in the page's stream, written as decimal digits. */
export interface StreamEnvelope {
  readonly cursor: string;
  readonly frame: StreamFrame;
}
