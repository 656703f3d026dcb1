import { isDeepEqual } from "@shared/values/deep-equal";
import type { ChatMessage } from "@/lib/records/message";
import type { KnownMessage } from "../threads/known-message";
import type { LiveThread } from "../threads/live-threads";
import { type MessageContext, projectRuntimeMessage, type SteerMark } from "./project-message";
import type { RowSettings } from "./row-settings";
import { toolCallOf } from "./tool-call";

/** All inputs that a message's rows depend on; used as the cache key. */
interface Source {
  readonly message: KnownMessage;
  readonly parentId: string | null;
  readonly steer: SteerMark;
  readonly settings: RowSettings;
}

/**
 * Caches the projected rows of each message in a thread. Rows are recomputed only when an input changes, and an
 * unchanged row keeps its object identity.
 */
export class MessageRows {
  readonly #live: LiveThread;
  readonly #cache = new Map<string, { readonly source: Source; readonly rows: readonly ChatMessage[] }>();

  constructor(live: LiveThread) {
    this.#live = live;
  }

  rowsOf(source: Source): readonly ChatMessage[] {
    const { id } = source.message.info;
    const known = this.#cache.get(id);
    if (known && isSameSource(known.source, source)) return known.rows;
    const rows = projectRuntimeMessage(source.message, contextOf(this.#live, source)).map((row, index) => {
      const before = known?.rows[index];
      return before && isDeepEqual(row, before) ? before : row;
    });
    this.#cache.set(id, { source, rows });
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

function contextOf(
  { conversation, handle, threadId }: LiveThread,
  { settings, parentId, steer }: Source,
): MessageContext {
  const { showsPages, isRuntimeKnown, replies, toolCalls } = settings;
  const previewAddress = (port: number, path: string) => {
    try {
      return isRuntimeKnown ? handle.previewUrl(port, path) : null;
    } catch {
      return null; // the SDK no longer has the computer's URL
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
