import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { currentIdentity } from "@/lib/session/identity";
import { requestResult, withStore } from "@/lib/storage/database";
import { getLiveRecord, liveRecordFor, localRowsToSave, storedRowId } from "../threads/live-threads";
import { type BotRecord, botIdOf, createBotRecord } from "./bot-record";
import { projectSchema, sessionSchema } from "./platform-records";
import { hasBotRecords, listBots, setBots } from "./registry";

/**
 * The boot cache: an IndexedDB snapshot of the user's bots, so that start-up does not have to wait for the platform.
 */
const DATABASE = "orvanebot.registry";
const STORE = "snapshot";
const KEY = "v1";

const MAX_CACHED_ROWS = 200;
const OUTPUT_LIMIT = 100_000;
const SAVE_DELAY_MS = 1500;

const rowSchema = z.custom<ChatMessage>(
  (row) => typeof row === "object" && row !== null && "id" in row && "kind" in row && "role" in row,
);

const sentRowSchema = rowSchema.refine((row) => row.kind === "text");

const cachedRowSchema = z.object({
  row: rowSchema,
  after: z.string().optional(),
  messageId: z.string().optional(),
});

const snapshotSchema = z.object({
  userId: z.string(),
  savedAt: z.number(),
  order: z.array(z.string()),
  bots: z.array(
    z.object({
      project: projectSchema,
      sessions: z.array(sessionSchema),
      activeThreadId: z.string().nullable(),
      messages: z.record(z.string(), z.array(rowSchema)),
      readAt: z.record(z.string(), z.string()).catch({}),
      keptRows: z.record(z.string(), z.array(cachedRowSchema)).catch({}),
      sent: z.record(z.string(), z.array(sentRowSchema)).catch({}),
    }),
  ),
});

type Snapshot = z.infer<typeof snapshotSchema>;

let isSaveDue = false;

/** Schedules a save. Calls made before it runs share that save. */
export function scheduleBootCacheSave(): void {
  if (isSaveDue) return;
  isSaveDue = true;
  setTimeout(() => {
    isSaveDue = false;
    saveBootCache();
  }, SAVE_DELAY_MS);
}

/** Never throws: without a cache, the next start-up just waits for the platform. */
export async function saveBootCache(): Promise<void> {
  const userId = currentIdentity()?.userId;
  if (!userId) return;
  const bots = listBots();
  const snapshot: Snapshot = { userId, savedAt: Date.now(), order: bots.map(botIdOf), bots: bots.map(cachedBot) };
  await withStore(DATABASE, STORE, "readwrite", (store) => requestResult(store.put(snapshot, KEY))).catch(
    ignored("without a cache, the next start-up waits for the platform"),
  );
}

/** Fills an empty registry from the signed-in user's snapshot. Returns whether it did. */
export async function restoreBootCache(): Promise<boolean> {
  if (hasBotRecords()) return false;
  const saved = await withStore(DATABASE, STORE, "readonly", (store) => requestResult(store.get(KEY))).catch(
    ignored("the bots then load from the platform"),
  );
  const snapshot = snapshotSchema.safeParse(saved).data;
  if (!snapshot?.bots.length || snapshot.userId !== currentIdentity()?.userId || hasBotRecords()) return false;

  const bots = new Map(snapshot.bots.map((bot) => [bot.project.project_id, restoredBot(bot)]));
  setBots(snapshot.order.flatMap((id) => bots.get(id) ?? []));
  const age = Math.round((Date.now() - snapshot.savedAt) / 1000);
  console.info(`[orvane bots] restored ${bots.size} bots from the boot cache (${age}s old)`);
  return true;
}

function cachedBot(bot: BotRecord): Snapshot["bots"][number] {
  const { project, sessions, activeThreadId, messages, readAt } = bot;
  const threads = [...messages].map(([threadId, rows]) => {
    const newest = rows.slice(-MAX_CACHED_ROWS).map((row) => withStoredIds(threadId, cachedRow(row)));
    return [threadId, newest] as const;
  });
  return {
    project,
    sessions: [...sessions],
    activeThreadId,
    messages: Object.fromEntries(threads),
    readAt: Object.fromEntries(readAt),
    keptRows: Object.fromEntries(
      [...messages.keys()].map((threadId) => [threadId, [...localRowsToSave(bot, threadId)]]),
    ),
    sent: Object.fromEntries([...messages.keys()].map((threadId) => [threadId, sentTo(threadId)])),
  };
}

function sentTo(threadId: string): TextMessage[] {
  return getLiveRecord(threadId)?.conversation.sent.map(({ row }) => row) ?? [];
}

/** Replaces page-local row ids with the stored ids, because page-local ids do not survive a reload. */
function withStoredIds(threadId: string, row: ChatMessage): ChatMessage {
  const { id, parentId, replyToId } = row;
  return {
    ...row,
    id: storedRowId(threadId, id),
    ...(parentId && { parentId: storedRowId(threadId, parentId) }),
    ...(replyToId && { replyToId: storedRowId(threadId, replyToId) }),
  };
}

/** Strips screenshots and truncates large tool output; both can be fetched again. */
function cachedRow(row: ChatMessage): ChatMessage {
  if (row.kind === "screen") return { ...row, png: undefined };
  const output = row.kind === "activity" ? row.tool.output : undefined;
  if (row.kind !== "activity" || !output || output.length <= OUTPUT_LIMIT) return row;
  return { ...row, tool: { ...row.tool, output: `${output.slice(0, OUTPUT_LIMIT)}…` } };
}

function restoredBot(cached: Snapshot["bots"][number]): BotRecord {
  const { project, sessions, activeThreadId, messages, readAt, keptRows, sent } = cached;
  const bot: BotRecord = {
    ...createBotRecord(project),
    sessions,
    activeThreadId,
    messages: new Map(Object.entries(messages)),
    readAt: new Map(Object.entries(readAt)),
    keptRows: new Map(Object.entries(keptRows)),
  };
  for (const [threadId, rows] of Object.entries(sent)) {
    for (const row of rows) liveRecordFor(bot, threadId).conversation.notePendingUserMessage(row, messages[threadId]);
  }
  return bot;
}
