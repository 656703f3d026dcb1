import type { ChatMessage } from "@/lib/records/message";
import type { KnownMessage } from "../threads/conversation";
import type { LiveThread } from "../threads/live-threads";
import { settleSentMessages } from "../threads/sent-messages";
import { MessageRows } from "./message-rows";
import { type RowSettings, readRowSettings } from "./row-settings";
import { wasSentHere } from "./sent-texts";
import { Steers } from "./steers";

export { livePagesEnabled } from "./row-settings";

/**
 * What was made of a thread the last time. Projecting it again costs what has changed: messages before the first change
 * are not looked at, and rows that say the same stay the same objects. So whoever shows the rows finds the changed ones
 * by comparing objects.
 */
interface Memory {
  branch: Branch | undefined;
  readonly messageRows: MessageRows;
  readonly steers: Steers;
  /** Rows that no message brought, as they hang in the thread. */
  readonly hung: WeakMap<ChatMessage, ChatMessage>;
}

/** The rows of everything that the runtime holds, after those of earlier versions. */
interface Branch {
  readonly settings: RowSettings;
  readonly sideRows: readonly ChatMessage[];
  readonly firstRows: readonly ChatMessage[];
  readonly messages: readonly KnownMessage[];
  /** The place of the bot's last message. The marks of what the person wrote after it may still change. */
  readonly lastAnswer: number;
  readonly rows: readonly ChatMessage[];
  /** How many rows stand before each message. */
  readonly starts: readonly number[];
}

const memories = new WeakMap<LiveThread, Memory>();

/** The thread's rows: earlier versions first, then the branch that the runtime holds, and at its end what is being sent. */
export function projectLiveMessages(live: LiveThread): readonly ChatMessage[] {
  settleSentMessages(live);
  const memory = memories.get(live) ?? {
    branch: undefined,
    messageRows: new MessageRows(live),
    steers: new Steers(live),
    hung: new WeakMap(),
  };
  memories.set(live, memory);
  const branch = projectBranch(live, memory);
  memory.branch = branch;
  const sent = live.conversation.sent.map(({ row }) => row);
  return sent.length > 0 ? withHungRows(branch.rows, sent, branch.sideRows.length, memory) : branch.rows;
}

function projectBranch(live: LiveThread, memory: Memory): Branch {
  const { branch: known, messageRows, steers } = memory;
  const { sideRows, firstRows } = live.conversation;
  const settings = readRowSettings(live, known?.settings);
  const messages = [...live.conversation.messages];
  const lastAnswer = messages.findLastIndex((message) => isAnswer(message) && !message.isProvisional);
  const beginsTheSame = known?.settings === settings && known.sideRows === sideRows && known.firstRows === firstRows;
  const kept = beginsTheSame
    ? Math.min(firstDifference(known.messages, messages), known.lastAnswer + 1, lastAnswer + 1)
    : 0;

  const starts = known?.starts.slice(0, kept) ?? [];
  const rows =
    known && kept > 0
      ? known.rows.slice(0, known.starts[kept])
      : [...withHungRows(sideRows, firstRows, sideRows.length, memory)];
  let before = messages.slice(0, kept).findLast(isAnswer);
  for (const [index, message] of messages.entries()) {
    if (index < kept) continue;
    starts.push(rows.length);
    if (message.isProvisional && isEcho(message, live.threadId)) continue;
    const parentId = lastIdOf(rows, sideRows.length);
    const steer = steers.markOf(message, before, index > lastAnswer);
    for (const row of messageRows.rowsOf({ message, parentId, steer, settings })) rows.push(row);
    if (isAnswer(message)) before = message;
  }
  return { settings, sideRows, firstRows, messages, lastAnswer, rows, starts };
}

function isAnswer({ info }: KnownMessage): boolean {
  return info.role === "assistant";
}

function firstDifference(before: readonly unknown[], now: readonly unknown[]): number {
  const length = Math.min(before.length, now.length);
  for (let index = 0; index < length; index++) if (before[index] !== now[index]) return index;
  return length;
}

/** The row on which the next one hangs. The branch begins after the rows of earlier versions. */
function lastIdOf(rows: readonly ChatMessage[], branchStart: number): string | null {
  return rows.length > branchStart ? (rows.at(-1)?.id ?? null) : null;
}

/** Hangs rows that no message brought on the end of the branch. */
function withHungRows(
  branch: readonly ChatMessage[],
  added: readonly ChatMessage[],
  branchStart: number,
  { hung }: Memory,
): readonly ChatMessage[] {
  const rows = [...branch];
  for (const row of added) {
    const parentId = lastIdOf(rows, branchStart);
    const known = hung.get(row);
    const placed = known?.parentId === parentId ? known : { ...row, parentId };
    hung.set(row, placed);
    rows.push(placed);
  }
  return rows;
}

/** A part of the person's own message that arrived before the message: it is shown once the message is known. */
function isEcho({ parts }: KnownMessage, threadId: string): boolean {
  return [...parts.values()].some((part) => {
    if (part.type !== "text") return false;
    return part.synthetic || part.text.trim().startsWith("<room ") || wasSentHere(threadId, part.text);
  });
}
