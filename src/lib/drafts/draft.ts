import type { DraftAttachment } from "@/lib/attachments/draft-attachment";

export type ChannelMode = "chat" | "goal";

/** The unsent content of one composer. */
export interface Draft {
  readonly text: string;
  readonly attachments: readonly DraftAttachment[];
  readonly replyToId?: string;
  /** The mode for sending to a room. Only rooms support "goal". */
  readonly channelMode: ChannelMode;
  /**
   * The send id of a failed message that was restored to this draft and not edited since. Sending the draft with the
   * same id prevents duplicate delivery.
   */
  readonly sendId?: string;
  /** Messages that are in flight or failed to send, oldest first. */
  readonly outbox: readonly OutboxItem[];
}

/** A submitted message whose delivery is not confirmed yet. */
export interface OutboxItem {
  readonly sendId: string;
  /** The text as the user typed it. */
  readonly text: string;
  /** The text as sent to the bot, including attachments. */
  readonly requestText: string;
  readonly replyToId?: string;
  readonly threadId: string;
  readonly channelMode: ChannelMode;
  readonly sentAt: number;
  /** The id of the page that is waiting for the response. Unset once the send has failed. */
  readonly awaitedBy?: string;
}

export const EMPTY_DRAFT: Draft = { text: "", attachments: [], channelMode: "chat", outbox: [] };

export function botDraftId(botId: string, threadId: string): string {
  return `bot:${botId}:${threadId}`;
}

export function groupDraftId(groupId: string, threadId: string): string {
  return `group:${groupId}:${threadId}`;
}

export function hasContent({ text, attachments }: Draft): boolean {
  return attachments.length > 0 || /\S/.test(text);
}
