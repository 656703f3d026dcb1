import type { ChatMessage } from "./message";

/** A room of several of the person's bots, with the messages of its current thread where they were asked for. */
export interface Group {
  readonly id: string;
  readonly threadId: string;
  /** Newest first; never empty. */
  readonly tasks: readonly GroupThread[];
  readonly name: string;
  /** In the order chosen. Ids of bots that are gone stay in it. */
  readonly memberIds: readonly string[];
  readonly defaultResponder: RoomResponder;
  /** Instructions that every member gets with each turn. */
  readonly bulletin: string;
  readonly section?: string;
  readonly unread: boolean;
  readonly createdAt: number;
  /** The member that works now. */
  readonly busyBotId: string | null;
  readonly turnStartedAt?: number;
  readonly working: boolean;
  /** Of the current thread. */
  readonly pinnedMessageId?: string;
  readonly setupCompletedAt: number | null;
  readonly setupSkippedAt: number | null;
  readonly messages?: readonly ChatMessage[];
  readonly activeLeafId?: string | null;
  readonly hasMore?: boolean;
  /** A conversation that two bots hold on their own. */
  readonly dm?: boolean;
}

export interface GroupThread {
  readonly threadId: string;
  readonly title: string;
  readonly createdAt: number;
  readonly pinnedMessageId?: string;
}

/** Who answers a message that mentions nobody. */
export type RoomResponder =
  { readonly kind: "everyone" } | { readonly kind: "mentions" } | { readonly kind: "member"; readonly botId: string };
