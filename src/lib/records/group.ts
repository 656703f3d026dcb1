import type { RoomResponder } from "@shared/rooms/responders";
import type { ChatMessage } from "./message";

/** A room with several of the user's bots. The current thread's messages are included only on request. */
export interface Group {
  readonly id: string;
  readonly threadId: string;
  /** The room's threads, newest first; never empty. */
  readonly tasks: readonly GroupThread[];
  readonly name: string;
  /** The members' ids in the user's order. They may include deleted bots. */
  readonly memberIds: readonly string[];
  readonly defaultResponder: RoomResponder;
  /** Instructions that every member gets with each turn. */
  readonly bulletin: string;
  readonly section?: string;
  readonly unread: boolean;
  readonly createdAt: number;
  /** The member that is currently working. */
  readonly busyBotId: string | null;
  readonly turnStartedAt?: number;
  readonly working: boolean;
  /** The pinned message of the current thread. */
  readonly pinnedMessageId?: string;
  readonly setupCompletedAt: number | null;
  readonly setupSkippedAt: number | null;
  readonly messages?: readonly ChatMessage[];
  readonly activeLeafId?: string | null;
  readonly hasMore?: boolean;
  /** Whether this is a direct conversation between two bots. */
  readonly dm?: boolean;
}

interface GroupThread {
  readonly threadId: string;
  readonly title: string;
  readonly createdAt: number;
  readonly pinnedMessageId?: string;
  /** The id of the member whose request in this thread waits for the user. */
  readonly waitingBotId?: string;
}
