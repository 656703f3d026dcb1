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
 * What was made of a thread the last time. Projecting it again costs what has changed: a message's rows are made again
 * only when the message, its place or the settings are others, and a row that says the same stays the same object. So
 * whoever shows the rows finds the changed ones by comparing objects.
 */
interface Memory {
  settings: Settings;
  readonly projected: Map<string, Projected>;
  /** Steers that can no longer be told from the messages alone. */
  readonly steers: Set<string>;
  /** Rows that no message brought, as they hang in the thread. */
  readonly hung: WeakMap<ChatMessage, ChatMessage>;
}

interface Projected {
  readonly message: KnownMessage;
  readonly settings: Settings;
  readonly parentId: string | null;
  readonly steer: SteerMark;
  readonly rows: readonly ChatMessage[];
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

const memories = new WeakMap<LiveThread, Memory>();

/** The thread's rows: earlier versions first, then the branch that the runtime holds, and at its end what is being sent. */
export function projectLiveMessages(live: LiveThread): readonly ChatMessage[] {
  const { conversation, threadId } = live;
  settleSentMessages(live);
  const memory = refreshedMemory(live);
  const rows = [...conversation.sideRows];
  let parentId: string | null = null;
  const hang = (row: ChatMessage) => {
    const known = memory.hung.get(row);
    const hung = known?.parentId === parentId ? known : { ...row, parentId };
    memory.hung.set(row, hung);
    rows.push(hung);
    parentId = row.id;
  };

  const { messages } = conversation;
  const lastAnswer = messages.findLastIndex(({ info, isProvisional }) => info.role === "assistant" && !isProvisional);
  let before: KnownMessage | undefined;
  for (const row of conversation.firstRows) hang(row);
  for (const [index, message] of messages.entries()) {
    if (message.isProvisional && isEcho(message, threadId)) continue;
    const steer = message.info.role === "user" ? steerMark(live, memory, message, before, index > lastAnswer) : "none";
    const projected = projectMessage(live, memory, message, parentId, steer);
    for (const row of projected) rows.push(row);
    parentId = projected.at(-1)?.id ?? parentId;
    if (message.info.role === "assistant") before = message;
  }
  for (const { row } of conversation.sent) hang(row);
  return rows;
}

/** Whether pages that the bot shows may come into its threads. */
export function livePagesEnabled({ experimental }: CloudProject): boolean {
  return experimental?.live_mockups === true;
}

function refreshedMemory(live: LiveThread): Memory {
  const next = {
    showsPages: livePagesEnabled(live.bot.project),
    isRuntimeKnown: live.opencodeSessionId !== undefined,
    replies: readBotPrefs(botIdOf(live.bot)).threadReplies?.[live.threadId],
  };
  const memory = memories.get(live);
  if (!memory) {
    const fresh: Memory = {
      settings: { ...next, toolCalls: new WeakMap() },
      projected: new Map(),
      steers: new Set(),
      hung: new WeakMap(),
    };
    memories.set(live, fresh);
    return fresh;
  }
  const { toolCalls, ...settings } = memory.settings;
  if (!isSameValue(settings, next)) memory.settings = { ...next, toolCalls: new WeakMap() };
  return memory;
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
  if (!before || before.isProvisional) return "none";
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
  const isCurrent =
    known?.message === message && known.settings === settings && known.parentId === parentId && known.steer === steer;
  if (isCurrent) return known.rows;

  const rows = projectRuntimeMessage(message, placeOf(live, settings, parentId, steer));
  const same = known
    ? rows.map((row, index) => (isSameValue(row, known.rows[index]) ? (known.rows[index] ?? row) : row))
    : rows;
  projected.set(message.info.id, { message, settings, parentId, steer, rows: same });
  return same;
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
