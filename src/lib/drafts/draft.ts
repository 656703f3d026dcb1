import type { DraftAttachment } from "@/lib/attachments/draft-attachment";

export type ChannelMode = "chat" | "goal";

/** What the person has written in one place and not brought to its reader yet. */
export interface Draft {
  readonly text: string;
  readonly attachments: readonly DraftAttachment[];
  /** The message that is being answered. */
  readonly replyToId?: string;
  /** Only rooms have goals. */
  readonly channelMode: ChannelMode;
  /** Of a message that came back and is unchanged since: sent again under it, it arrives once. */
  readonly sendId?: string;
  /** The messages that are on their way or were not sent, the oldest first. */
  readonly outbox: readonly OutboxItem[];
}

/** A message that has left the box. */
export interface OutboxItem {
  readonly sendId: string;
  /** As the person typed it. */
  readonly text: string;
  /** As it was sent, attachments included. */
  readonly requestText: string;
  readonly replyToId?: string;
  readonly threadId: string;
  readonly channelMode: ChannelMode;
  readonly sentAt: number;
  /** The page that waits for the answer, while it does. */
  readonly awaitedBy?: string;
}

export const EMPTY_DRAFT: Draft = { text: "", attachments: [], channelMode: "chat", outbox: [] };

/** Where the person writes to a thread of a bot. */
export function botDraftId(botId: string, threadId: string): string {
  return `bot:${botId}:${threadId}`;
}

/** Where the person writes to a thread of a room. */
export function groupDraftId(groupId: string, threadId: string): string {
  return `group:${groupId}:${threadId}`;
}

/** Whether there is anything to send. */
export function hasContent({ text, attachments }: Draft): boolean {
  return attachments.length > 0 || /\S/.test(text);
}
