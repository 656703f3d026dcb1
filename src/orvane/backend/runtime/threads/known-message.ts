import type { RuntimeMessageInfo, RuntimePart } from "@shared/runtime/messages";
import type { ChatMessage } from "@/lib/records/message";

/** A runtime message as known to this page. Messages and parts are immutable: a change creates a new object. */
export interface KnownMessage {
  readonly info: RuntimeMessageInfo;
  /** By id, in the runtime's order. Parts that the runtime has not listed yet follow in arrival order. */
  readonly parts: ReadonlyMap<string, RuntimePart>;
  /** True for a placeholder, created when a part arrives before its message. */
  readonly isProvisional: boolean;
  /** The number used in the message's row ids; the same on every device. */
  readonly number: number;
  /**
   * Replaces `number` in this page if the message was shown optimistically, under that number, before the runtime
   * echoed it.
   */
  readonly shownNumber?: number;
  readonly localRows: readonly LocalRow[];
}

/** A row added by the in-page backend rather than by the runtime: a card, a warning or a note. */
interface LocalRow {
  readonly row: ChatMessage;
  /**
   * The id of the part that the row follows, "end" if it follows the whole message, or undefined if it precedes all
   * parts.
   */
  readonly after: string | undefined;
}
