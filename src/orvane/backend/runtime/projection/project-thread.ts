import type { ChatMessage } from "@/lib/records/message";
import type { KnownMessage } from "../threads/known-message";
import type { LiveThread } from "../threads/live-threads";
import { matchPendingUserMessage } from "../threads/pending-messages";
import { MessageRows } from "./message-rows";
import { type RowSettings, readRowSettings } from "./row-settings";
import { wasSentHere } from "./sent-texts";
import { Steers } from "./steers";

export { livePagesEnabled } from "./row-settings";

/**
 * The cached result of a thread's last projection, which makes projecting incremental: messages before the first change
 * are skipped, and unchanged rows keep their object identity. Callers can therefore find changed rows with `===`.
 */
interface ProjectionCache {
  branch: Branch | undefined;
  readonly messageRows: MessageRows;
  readonly steers: Steers;
  /** For each row that has no runtime message, its cached copy with `parentId` set. */
  readonly linked: WeakMap<ChatMessage, ChatMessage>;
}

/**
 * A projection without the pending user messages, and the inputs that it was made from. `rows` begins with the versions
 * that edits have replaced.
 */
interface Branch {
  readonly settings: RowSettings;
  readonly sideRows: readonly ChatMessage[];
  readonly firstRows: readonly ChatMessage[];
  readonly messages: readonly KnownMessage[];
  /**
   * Index of the last assistant message, without provisional ones and those that failed at once. The steer marks of
   * user messages after it may still change.
   */
  readonly lastAssistantIndex: number;
  readonly rows: readonly ChatMessage[];
  /** For each message, the index in `rows` of its first row. */
  readonly starts: readonly number[];
}

const caches = new WeakMap<LiveThread, ProjectionCache>();

/**
 * Projects a thread to rows, in this order: versions that edits have replaced, the runtime's messages, and pending user
 * messages.
 */
export function projectLiveMessages(live: LiveThread): readonly ChatMessage[] {
  matchPendingUserMessage(live);
  const cache = caches.get(live) ?? {
    branch: undefined,
    messageRows: new MessageRows(live),
    steers: new Steers(live),
    linked: new WeakMap(),
  };
  caches.set(live, cache);
  const branch = projectBranch(live, cache);
  cache.branch = branch;
  const sent = live.conversation.sent.map(({ row }) => row);
  return sent.length > 0 ? withAppendedRows(branch.rows, sent, branch.sideRows.length, cache) : branch.rows;
}

function projectBranch(live: LiveThread, cache: ProjectionCache): Branch {
  const { branch: known, messageRows, steers } = cache;
  const { sideRows, firstRows } = live.conversation;
  const settings = readRowSettings(live, known?.settings);
  const messages = [...live.conversation.messages];
  const lastAssistantIndex = messages.findLastIndex(
    (message) => isAssistant(message) && !message.isProvisional && !hasFailedAtOnce(message),
  );
  const beginsTheSame = known?.settings === settings && known.sideRows === sideRows && known.firstRows === firstRows;
  const kept = beginsTheSame
    ? Math.min(firstDifference(known.messages, messages), known.lastAssistantIndex + 1, lastAssistantIndex + 1)
    : 0;

  const starts = known?.starts.slice(0, kept) ?? [];
  const rows =
    known && kept > 0
      ? known.rows.slice(0, known.starts[kept])
      : [...withAppendedRows(sideRows, firstRows, sideRows.length, cache)];
  let before = messages.slice(0, kept).findLast(isAssistant);
  for (const [index, message] of messages.entries()) {
    if (index < kept) continue;
    starts.push(rows.length);
    if (message.isProvisional && isEcho(message, live.threadId)) continue;
    const parentId = lastIdOf(rows, sideRows.length);
    const steer = steers.steerMarkOf(message, before, index > lastAssistantIndex);
    for (const row of messageRows.rowsOf({ message, parentId, steer, settings })) rows.push(row);
    if (isAssistant(message)) before = message;
  }
  return { settings, sideRows, firstRows, messages, lastAssistantIndex, rows, starts };
}

function isAssistant({ info }: KnownMessage): boolean {
  return info.role === "assistant";
}

/** Whether the turn failed before the bot had read the preceding messages, for example because its computer stopped. */
function hasFailedAtOnce({ info, parts }: KnownMessage): boolean {
  return info.error !== undefined && parts.size === 0;
}

function firstDifference(before: readonly unknown[], now: readonly unknown[]): number {
  const length = Math.min(before.length, now.length);
  for (let index = 0; index < length; index++) if (before[index] !== now[index]) return index;
  return length;
}

/** The parent id for the next row; null if the branch, which begins at index `branchStart`, is still empty. */
function lastIdOf(rows: readonly ChatMessage[], branchStart: number): string | null {
  return rows.length > branchStart ? (rows.at(-1)?.id ?? null) : null;
}

/** Appends rows that have no runtime message to the branch, setting their `parentId`. */
function withAppendedRows(
  branch: readonly ChatMessage[],
  added: readonly ChatMessage[],
  branchStart: number,
  { linked }: ProjectionCache,
): readonly ChatMessage[] {
  const rows = [...branch];
  for (const row of added) {
    const parentId = lastIdOf(rows, branchStart);
    const known = linked.get(row);
    const placed = known?.parentId === parentId ? known : { ...row, parentId };
    linked.set(row, placed);
    rows.push(placed);
  }
  return rows;
}

/**
 * Whether a placeholder message looks like the user's own. Such a message stays hidden until its info arrives, because
 * it would otherwise be shown as the bot's.
 */
function isEcho({ parts }: KnownMessage, threadId: string): boolean {
  return [...parts.values()].some((part) => {
    if (part.type !== "text") return false;
    return part.synthetic || part.text.trim().startsWith("<room ") || wasSentHere(threadId, part.text);
  });
}
