import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { withoutPromptMarks } from "@/lib/attachments/paste";
import { stripConfettiMarker } from "@/lib/conversation/confetti";
import { textWithPeerName } from "@/lib/conversation/peer-message";
import type { ChatMessage } from "@/lib/records/message";
import type { SearchHit } from "@/lib/records/search-hit";
import { type MarkdownSearch, markdownSearch } from "@/lib/text/markdown-search";
import { activeBranch } from "@/lib/threads/active-branch";
import { toolCallSummary } from "@/lib/tools/tool-label";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { type CloudSession, firstValidTime } from "../bots/platform-records";
import { isRoomSeat, listBots } from "../bots/registry";
import { listRooms } from "../group-chats/group-chat-list";
import type { RoomRecord } from "../group-chats/group-chat-records";
import { isThreadPartial, roomTranscript } from "../group-chats/transcript";
import { mayHaveOlderMessages } from "../threads/live-threads";

/** The number of characters that a snippet shows before the match. */
const BEFORE_MATCH = 60;
const AFTER_MATCH = 80;

/** The searchable data of a bot's or room's thread. */
export interface SearchedThread {
  readonly owner: Pick<SearchHit, "botId" | "groupId" | "name">;
  readonly threadId: string;
  /** The thread's title; undefined if the thread is no longer listed. */
  readonly title?: string;
  readonly changedAt: number;
  readonly messages: () => readonly ChatMessage[];
  /** Whether the thread may have messages that are not loaded. */
  readonly isPartial: () => boolean;
}

/** Searches the thread titles and messages loaded in this page. See `findHits`. */
export function searchThreads(query: string, threadId?: string) {
  const all = [...listBots().flatMap(threadsOfBot), ...listRooms().flatMap(threadsOfRoom)];
  const threads = threadId === undefined ? all : all.filter((thread) => thread.threadId === threadId);
  return { hits: findHits(threads, query, threadId), isPartial: threads.some(({ isPartial }) => isPartial()) };
}

export function threadsOfBot(bot: BotRecord): readonly SearchedThread[] {
  const owner = { botId: botIdOf(bot), name: bot.project.name };
  const ids = new Set([...bot.sessions.map(({ session_id: id }) => id), ...bot.messages.keys()]);
  return [...ids].flatMap((threadId) => {
    if (isRoomSeat(threadId)) return []; // a seat's messages are found through its room
    const session = findSession(bot, threadId);
    return {
      owner,
      threadId,
      title: session && titleOf(session),
      changedAt: firstValidTime(session?.updated_at, session?.created_at) ?? 0,
      messages: () => bot.messages.get(threadId) ?? [],
      isPartial: () => !bot.messages.has(threadId) || mayHaveOlderMessages(bot, threadId),
    };
  });
}

function threadsOfRoom(room: RoomRecord): readonly SearchedThread[] {
  return room.threads.map((thread) => ({
    owner: { groupId: room.id, name: room.name },
    threadId: thread.threadId,
    title: thread.title,
    changedAt: thread.userMessages.at(-1)?.at ?? thread.createdAt,
    messages: () => roomTranscript(room, thread),
    isPartial: () => isThreadPartial(thread.threadId),
  }));
}

/**
 * Finds titles and messages containing `query`, newest first. With `threadId`, searches only that thread's messages,
 * oldest first. Threads whose history is not loaded match by title only.
 */
export function findHits(threads: readonly SearchedThread[], query: string, threadId?: string): readonly SearchHit[] {
  if (!query) return [];
  const find = markdownSearch(query);
  if (threadId !== undefined) {
    const own = threads.filter((thread) => thread.threadId === threadId);
    return own.flatMap((thread) => messageHits(thread, find)).toSorted((one, other) => one.at - other.at);
  }
  const titles = threads.flatMap((thread) => titleHit(thread, find) ?? []);
  const messages = threads.flatMap((thread) => messageHits(thread, find));
  return [...titles, ...messages].toSorted((one, other) => other.at - one.at);
}

function titleHit(thread: SearchedThread, find: MarkdownSearch): SearchHit | undefined {
  const { owner, threadId, title = "", changedAt } = thread;
  const match = find(title);
  if (!match) return undefined;
  return {
    ...owner,
    threadId,
    task: title,
    messageId: (!thread.isPartial() && newestVersion(thread, thread.messages())[0]?.id) || "",
    onActivePath: true,
    role: "user",
    kind: "thread",
    at: changedAt,
    snippet: title,
    matchStart: match.start,
    matchLength: match.end - match.start,
  };
}

function messageHits(thread: SearchedThread, find: MarkdownSearch): readonly SearchHit[] {
  const { owner, threadId, title } = thread;
  const messages = thread.messages();
  const current = new Set(newestVersion(thread, messages));
  return messages.flatMap((message) => {
    const text = searchedText(message);
    const match = find(text);
    if (!match) return [];
    const { id: messageId, role, kind, at } = message;
    const start = Math.max(0, match.start - BEFORE_MATCH);
    const beginning = start > 0 ? "…" : "";
    return {
      ...owner,
      threadId,
      ...(title !== undefined && { task: title }),
      messageId,
      onActivePath: current.has(message),
      role,
      kind,
      at,
      snippet: beginning + text.slice(start, match.start) + match.text + text.slice(match.end, match.end + AFTER_MATCH),
      matchStart: beginning.length + match.start - start,
      matchLength: match.text.length,
    };
  });
}

/** A thread's messages without those that edits have replaced. */
function newestVersion({ owner }: SearchedThread, messages: readonly ChatMessage[]): readonly ChatMessage[] {
  // A room's messages have no branches.
  return owner.groupId ? messages : activeBranch({ messages, activeLeafId: messages.at(-1)?.id });
}

function searchedText(message: ChatMessage): string {
  if (message.kind === "text") return textWithFileNames(stripConfettiMarker(textWithPeerName(message)));
  return message.kind === "activity" ? (toolCallSummary(message.tool) ?? message.tool.name) : "";
}

/** A message's text without the markup that the app adds for the agent, followed by the names of its attachments. */
function textWithFileNames(text: string): string {
  const { display, images, files } = extractAttachmentTags(text, false);
  return [withoutPromptMarks(display), ...[...images, ...files].map(({ name }) => name)].join("\n");
}

function titleOf({ custom_name, name }: CloudSession): string {
  return custom_name ?? name ?? "";
}
