import type { RuntimeToolPart } from "@shared/runtime/messages";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { botIdOf } from "../bots/bot-record";
import type { CloudProject } from "../bots/platform-records";
import { readBotPrefs } from "../preferences/bot-preferences";
import type { KnownMessage } from "../threads/conversation";
import type { LiveThread } from "../threads/live-threads";
import { isSameValue } from "../threads/same-value";
import { settleSentMessages } from "../threads/sent-messages";
import { type MessagePlace, projectRuntimeMessage, type SteerMark } from "./project-message";
import { wasSentHere } from "./sent-texts";
import { isSteer } from "./steers";
import { toolCallOf } from "./tool-call";

/**
 * What was made of a thread the last time. Projecting it again costs what has changed: messages before the first change
 * are not looked at, a message's rows are made again only when the message, its place or the settings are others, and a
 * row that says the same stays the same object. So whoever shows the rows finds the changed ones by comparing objects.
 */
interface Memory {
  settings: Settings;
  branch: Branch | undefined;
  readonly projected: Map<string, Projected>;
  /** Steers that can no longer be told from the messages alone. */
  readonly steers: Set<string>;
  /** Rows that no message brought, as they hang in the thread. */
  readonly hung: WeakMap<ChatMessage, ChatMessage>;
}

/** What all rows depend on beside the messages. */
interface Settings {
  readonly showsPages: boolean;
  /** Only then are the addresses of the bot's servers known. */
  readonly isRuntimeKnown: boolean;
  /** The stored ids of the rows that replies answer, by the reply's. */
  readonly replies: Readonly<Record<string, string>> | undefined;
  readonly toolCalls: WeakMap<RuntimeToolPart, ToolCall>;
}

/** The rows of everything that the runtime holds, after those of earlier versions. */
interface Branch {
  readonly settings: Settings;
  readonly sideRows: readonly ChatMessage[];
  readonly firstRows: readonly ChatMessage[];
  readonly messages: readonly KnownMessage[];
  /** The place of the bot's last message. The steers behind it may still change. */
  readonly lastAnswer: number;
  readonly rows: readonly ChatMessage[];
  /** How many rows stand before each message. */
  readonly starts: readonly number[];
}

interface Projected {
  readonly message: KnownMessage;
  readonly settings: Settings;
  readonly parentId: string | null;
  readonly steer: SteerMark;
  readonly rows: readonly ChatMessage[];
}

const memories = new WeakMap<LiveThread, Memory>();

/** The thread's rows: earlier versions first, then the branch that the runtime holds, and at its end what is being sent. */
export function projectLiveMessages(live: LiveThread): readonly ChatMessage[] {
  settleSentMessages(live);
  const memory = refreshedMemory(live);
  const branch = projectBranch(live, memory);
  memory.branch = branch;
  const sent = live.conversation.sent.map(({ row }) => row);
  return sent.length > 0 ? withHungRows(branch.rows, sent, branch.sideRows.length, memory) : branch.rows;
}

/** Whether pages that the bot shows may come into its threads. */
export function livePagesEnabled({ experimental }: CloudProject): boolean {
  return experimental?.live_mockups === true;
}

function refreshedMemory(live: LiveThread): Memory {
  const settings: Settings = {
    showsPages: livePagesEnabled(live.bot.project),
    isRuntimeKnown: live.opencodeSessionId !== undefined,
    replies: readBotPrefs(botIdOf(live.bot)).threadReplies?.[live.threadId],
    toolCalls: new WeakMap(),
  };
  const memory = memories.get(live);
  if (!memory) {
    const fresh = { settings, branch: undefined, projected: new Map(), steers: new Set<string>(), hung: new WeakMap() };
    memories.set(live, fresh);
    return fresh;
  }
  const { toolCalls } = memory.settings;
  if (!isSameValue({ ...settings, toolCalls }, memory.settings)) memory.settings = settings;
  return memory;
}

function projectBranch(live: LiveThread, memory: Memory): Branch {
  const { settings, branch: known } = memory;
  const { sideRows, firstRows } = live.conversation;
  const messages = [...live.conversation.messages];
  const lastAnswer = messages.findLastIndex(({ info, isProvisional }) => info.role === "assistant" && !isProvisional);
  const hasSameBeginning = known?.settings === settings && known.sideRows === sideRows && known.firstRows === firstRows;
  const kept = hasSameBeginning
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
    const parentId = rows.length > sideRows.length ? (rows.at(-1)?.id ?? null) : null;
    const steer = steerMark(live, memory, message, before, index > lastAnswer);
    rows.push(...projectMessage(live, memory, message, parentId, steer));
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

/** Hangs rows that no message brought on the end of the branch, which begins after the rows of earlier versions. */
function withHungRows(
  branch: readonly ChatMessage[],
  added: readonly ChatMessage[],
  branchStart: number,
  { hung }: Memory,
): readonly ChatMessage[] {
  const rows = [...branch];
  for (const row of added) {
    const parentId = rows.length > branchStart ? (rows.at(-1)?.id ?? null) : null;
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

function steerMark(
  { bot, threadId, idleAt }: LiveThread,
  { steers }: Memory,
  { info }: KnownMessage,
  before: KnownMessage | undefined,
  isUnanswered: boolean,
): SteerMark {
  if (info.role !== "user" || !before || before.isProvisional) return "none";
  const facts = { written: info, before: before.info, isUnanswered, isBusy: bot.busy.has(threadId), idleAt };
  if (!steers.has(info.id) && !isSteer(facts)) return "none";
  if (before.info.time.completed !== undefined) steers.add(info.id);
  return isUnanswered ? "steered" : "seen";
}

function projectMessage(
  live: LiveThread,
  { settings, projected }: Memory,
  message: KnownMessage,
  parentId: string | null,
  steer: SteerMark,
): readonly ChatMessage[] {
  const known = projected.get(message.info.id);
  const hasSamePlace = known?.parentId === parentId && known.steer === steer;
  if (hasSamePlace && known.message === message && known.settings === settings) return known.rows;

  const made = projectRuntimeMessage(message, placeOf(live, settings, parentId, steer));
  const rows = made.map((row, index) => {
    const before = known?.rows[index];
    return before && isSameValue(row, before) ? before : row;
  });
  projected.set(message.info.id, { message, settings, parentId, steer, rows });
  return rows;
}

function placeOf(
  { conversation, handle, threadId }: LiveThread,
  { showsPages, isRuntimeKnown, replies, toolCalls }: Settings,
  parentId: string | null,
  steer: SteerMark,
): MessagePlace {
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
