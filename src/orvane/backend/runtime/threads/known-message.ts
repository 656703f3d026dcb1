import type { RuntimeMessageInfo, RuntimePart } from "@shared/runtime/messages";
import type { ChatMessage } from "@/lib/records/message";

/** A runtime message as known to this page. Messages and parts are immutable: a change creates a new object. */
export interface KnownMessage {
  readonly info: RuntimeMessageInfo;
  /**
   * The message's parts by id, in the runtime's order. Parts that the runtime has not listed yet follow in arrival
   * order.
   */
  readonly parts: ReadonlyMap<string, RuntimePart>;
  /** Whether this is a placeholder, created because a part arrived before its message. */
  readonly isProvisional: boolean;
  /** The number used in the message's row ids; the same on every device. */
  readonly number: number;
  /**
   * The number under which the message was shown optimistically, before the runtime echoed it. If set, it replaces
   * `number` in this page.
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
