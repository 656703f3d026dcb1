import { isSteer } from "@/lib/conversation/turn-reply";
import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";

/** The status of a bot, room or thread. */
export type Presence = "waiting" | "working" | "queued" | "failed" | "ready";

export interface PresenceFacts {
  readonly waiting?: boolean;
  readonly working?: boolean;
  readonly queued?: boolean;
  /** The messages of the open thread. */
  readonly messages?: readonly ChatMessage[];
}

export const PRESENCE_DOT_CLASSES: Readonly<Record<Presence, string>> = {
  waiting: "bg-waiting",
  working: "bg-working animate-breathe",
  queued: "bg-ink-secondary",
  failed: "bg-failed",
  ready: "bg-ready",
};

export function presenceOf({ waiting, working, queued, messages = [] }: PresenceFacts): Presence {
  if (waiting) return "waiting";
  if (working) return "working";
  if (queued) return "queued";
  return lastTurnFailed(messages) ? "failed" : "ready";
}

export function presenceLabel(presence: Presence): string {
  switch (presence) {
    case "waiting":
      return translate("sidebar.preview.waiting");
    case "working":
      return translate("chat.activity.working");
    case "queued":
      return translate("task.queued");
    case "failed":
      return translate("presence.failed");
    case "ready":
      return translate("presence.ready");
  }
}

/**
 * Whether the last turn failed, judged by the latest error or reply. A later user message starts a new turn, unless it
 * was sent while the bot was working.
 */
export function lastTurnFailed(messages: readonly ChatMessage[]): boolean {
  const deciding = messages.findLast(
    (message) => !isSteer(message) && (message.role === "user" || message.kind === "text" || isFailedStep(message)),
  );
  if (!deciding || deciding.role === "user") return false;
  return isFailedStep(deciding) || (deciding.kind === "text" && deciding.text.trimStart().startsWith("⚠"));
}

function isFailedStep(message: ChatMessage): boolean {
  return message.kind === "activity" && message.tool.name.startsWith("error:");
}
