import type { ChatMessage } from "@/lib/records/message";
import type { SearchHit } from "@/lib/records/search-hit";
import { activeBranch } from "@/lib/threads/active-branch";
import { jsonResponse } from "../router/responses";
import { registerGet } from "../router/router";
import { type BotRecord, botIdOf, findSession } from "../runtime/bots/bot-record";
import { ensureBotsLoaded } from "../runtime/bots/load-bots";
import { type CloudSession, timeOf } from "../runtime/bots/platform-records";
import { isRoomSeat, listBots } from "../runtime/bots/registry";

const MAX_HITS = 200;
const DEFAULT_HITS = 40;
const BEFORE_MATCH = 60;
const AFTER_MATCH = 80;

/** Route that searches the thread titles and messages loaded in this page. */
export function registerSearchRoute(): void {
  registerGet("/api/search", async ({ url }) => {
    await ensureBotsLoaded();
    const query = url.searchParams.get("q")?.trim() ?? "";
    const limit = Math.min(MAX_HITS, Number(url.searchParams.get("limit")) || DEFAULT_HITS);
    const hits = findHits(listBots(), query, url.searchParams.get("threadId") ?? undefined);
    return jsonResponse({ hits: hits.slice(0, Math.max(1, limit)) });
  });
}

/**
 * Finds titles and messages containing `query`, newest first. With `threadId`, searches only that thread's messages,
 * oldest first. Threads whose history is not loaded match by title only.
 */
export function findHits(bots: readonly BotRecord[], query: string, threadId?: string): readonly SearchHit[] {
  if (!query) return [];
  const pattern = new RegExp(query.replace(/[\\^$.*+?()[\]{}|]/g, "\\$&"), "i");
  if (threadId !== undefined) {
    return bots.flatMap((bot) => messageHits(bot, threadId, pattern)).toSorted((one, other) => one.at - other.at);
  }
  const titles = bots.flatMap((bot) => bot.sessions.flatMap((session) => titleHit(bot, session, pattern) ?? []));
  const messages = bots.flatMap((bot) => [...bot.messages.keys()].flatMap((id) => messageHits(bot, id, pattern)));
  return [...titles, ...messages].toSorted((one, other) => other.at - one.at);
}

function titleHit(bot: BotRecord, session: CloudSession, pattern: RegExp): SearchHit | undefined {
  const { session_id: threadId, updated_at, created_at } = session;
  const title = titleOf(session);
  const match = isRoomSeat(threadId) ? null : pattern.exec(title);
  if (!match) return undefined;
  return {
    ...placeOf(bot, threadId),
    messageId: bot.messages.get(threadId)?.[0]?.id ?? `${threadId}:m0:text`,
    onActivePath: true,
    role: "user",
    kind: "thread",
    at: timeOf(updated_at, created_at) ?? 0,
    snippet: title,
    matchStart: match.index,
    matchLength: match[0].length,
  };
}

function messageHits(bot: BotRecord, threadId: string, pattern: RegExp): readonly SearchHit[] {
  const messages = isRoomSeat(threadId) ? [] : (bot.messages.get(threadId) ?? []);
  const newestVersion = new Set(activeBranch({ messages, activeLeafId: messages.at(-1)?.id }));
  return messages.flatMap((message) => {
    const text = searchedText(message);
    const match = pattern.exec(text);
    if (!match) return [];
    const { id: messageId, role, kind, at } = message;
    const start = Math.max(0, match.index - BEFORE_MATCH);
    const beginning = start > 0 ? "…" : "";
    return {
      ...placeOf(bot, threadId),
      messageId,
      onActivePath: newestVersion.has(message),
      role,
      kind,
      at,
      snippet: beginning + text.slice(start, match.index + match[0].length + AFTER_MATCH),
      matchStart: beginning.length + match.index - start,
      matchLength: match[0].length,
    };
  });
}

function searchedText(message: ChatMessage): string {
  if (message.kind === "text") return message.text;
  return message.kind === "activity" ? (message.tool.summary ?? message.tool.name) : "";
}

function placeOf(bot: BotRecord, threadId: string) {
  const session = findSession(bot, threadId);
  return {
    botId: botIdOf(bot),
    name: bot.project.name,
    threadId,
    ...(session && { task: titleOf(session) }),
  };
}

function titleOf({ custom_name, name }: CloudSession): string {
  return custom_name ?? name ?? "";
}
