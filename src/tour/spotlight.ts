import { shownApprovals } from "@/lib/approvals/approval-request";
import type { MessageKey } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { connectRequestOf } from "@/lib/tools/connect-request";
import type { MascotState } from "@/mascot/states";
import type { TourAnchor } from "./anchors";
import type { CardPlacement } from "./coach-mark-layout";

/** A tip for the first time that something is on screen. */
export interface SpotlightTip {
  /** Stored among the hints that the user has seen. */
  readonly id: string;
  readonly text: MessageKey;
  readonly anchor: TourAnchor;
  readonly placement: CardPlacement;
  readonly mascot: MascotState;
  readonly isDue: (thread: ThreadMessages) => boolean;
}

type ThreadMessages = Pick<Bot, "messages" | "activeLeafId">;

/** The tips in order of priority: if several are due, the first one is shown. */
export const SPOTLIGHT_TIPS: readonly SpotlightTip[] = [
  {
    id: "spot.approval",
    text: "onboarding.spot.approval",
    anchor: "approval",
    placement: "above", // the composer is below
    mascot: "suspicious",
    isDue: (thread) => shownApprovals(thread).length > 0,
  },
  {
    id: "spot.connector",
    text: "onboarding.spot.connector",
    anchor: "connector",
    placement: "below",
    mascot: "curious",
    isDue: ({ messages }) => lastTurn(messages).some(asksToConnect) || messages.some(isOpenConnectorCard),
  },
];

function lastTurn(messages: readonly ChatMessage[]): readonly ChatMessage[] {
  return messages.slice(messages.findLastIndex(({ role }) => role === "user") + 1);
}

/** Cached because a turn can have hundreds of calls, and all are checked after each new message. */
const known = new WeakMap<ToolCall, boolean>();

function asksToConnect(message: ChatMessage): boolean {
  if (message.kind !== "activity") return false;
  const asks = known.get(message.tool) ?? connectRequestOf(message.tool) !== undefined;
  known.set(message.tool, asks);
  return asks;
}

function isOpenConnectorCard(message: ChatMessage): boolean {
  return message.kind === "connector" && !message.connector.dismissed && message.connector.status !== "connected";
}
