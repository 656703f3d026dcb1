import type { ChatMessage } from "@/lib/records/message";
import type { KnownMessage } from "../threads/conversation";
import type { LiveThread } from "../threads/live-threads";
import { isSameValue } from "../threads/same-value";
import { type MessagePlace, projectRuntimeMessage, type SteerMark } from "./project-message";
import type { RowSettings } from "./row-settings";
import { toolCallOf } from "./tool-call";

/** Everything that a message's rows are made of. */
interface Source {
  readonly message: KnownMessage;
  readonly parentId: string | null;
  readonly steer: SteerMark;
  readonly settings: RowSettings;
}

/**
 * The rows of each message of a thread as they were made last. They are made again only when something that they are
 * made of is another, and a row that says the same stays the same object.
 */
export class MessageRows {
  readonly #live: LiveThread;
  readonly #made = new Map<string, { readonly source: Source; readonly rows: readonly ChatMessage[] }>();

  constructor(live: LiveThread) {
    this.#live = live;
  }

  rowsOf(source: Source): readonly ChatMessage[] {
    const { id } = source.message.info;
    const known = this.#made.get(id);
    if (known && isSameSource(known.source, source)) return known.rows;
    const rows = projectRuntimeMessage(source.message, placeOf(this.#live, source)).map((row, index) => {
      const before = known?.rows[index];
      return before && isSameValue(row, before) ? before : row;
    });
    this.#made.set(id, { source, rows });
    return rows;
  }
}

function isSameSource(one: Source, other: Source): boolean {
  return (
    one.message === other.message &&
    one.parentId === other.parentId &&
    one.steer === other.steer &&
    one.settings === other.settings
  );
}

function placeOf({ conversation, handle, threadId }: LiveThread, { settings, parentId, steer }: Source): MessagePlace {
  const { showsPages, isRuntimeKnown, replies, toolCalls } = settings;
  const previewAddress = (port: number, path: string) => {
    try {
      return isRuntimeKnown ? handle.previewUrl(port, path) : null;
    } catch {
      return null; // the computer has been forgotten since
    }
  };
  return {
    threadId,
    parentId,
    steer,
    toolCallOf(part) {
      const call = toolCalls.get(part) ?? toolCallOf(part, { threadId, showsPages, previewAddress });
      toolCalls.set(part, call);
      return call;
    },
    replyTargetOf(rowId) {
      const target = replies?.[conversation.storedId(rowId)];
      return target && conversation.shownId(target);
    },
  };
}
