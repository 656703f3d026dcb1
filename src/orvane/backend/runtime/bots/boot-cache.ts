import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { currentIdentity } from "@/lib/session/identity";
import { requestResult, withStore } from "@/lib/storage/database";
import { activeBranch } from "@/lib/threads/active-branch";
import type { SavedLocalRow } from "../threads/conversation";
import {
  getLiveRecord,
  type LiveThread,
  lastRuntimeModelId,
  liveRecordFor,
  localRowsToSave,
  setCachedModel,
  storedRowId,
  withMissingRows,
} from "../threads/live-threads";
import { numberOfRow, withRowNumber } from "../threads/row-ids";
import { type BotRecord, botIdOf, createBotRecord, findSession } from "./bot-record";
import { projectSchema, sessionSchema } from "./platform-records";
import { hasBotRecords, listBots, setBots } from "./registry";

/**
 * The IndexedDB database of the boot cache: a snapshot of the user's bots, so that start-up does not have to wait for
 * the platform. While a bot works, the cache is saved every few seconds. Each thread's rows are therefore a separate
 * record, which is written only if they changed.
 */
const DATABASE = "orvanebot.registry";
const STORE = "snapshot";
const KEY = "v1";
const THREAD_PREFIX = "thread/";
/**
 * The key prefix of the records with the versions that edits have replaced, one record per thread. These versions exist
 * only on this device, and a tab that has not seen the edit lacks them. A save therefore adds to these records, whereas
 * it replaces a thread's rows. There is no size limit, because no other copy exists.
 */
const REPLACED_PREFIX = "replaced/";
const allKeys = (prefix: string) => IDBKeyRange.bound(prefix, `${prefix}\uffff`);
/**
 * The record with sent messages that the runtime has not echoed yet. All tabs add to it, whereas each snapshot replaces
 * the previous one.
 */
const SENT_KEY = "sent";

const MAX_CACHED_ROWS = 200;
/** The maximum number of cached threads besides each bot's open one. */
const MAX_CACHED_THREADS = 100;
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
      /** Message rows by thread id, in snapshots of older versions that had no separate thread records. */
      messages: z.record(z.string(), z.array(rowSchema)).catch({}),
      /** Each thread's `updated_at` at the time when its rows in `messages` were loaded, by thread id. */
      readAt: z.record(z.string(), z.string()).catch({}),
      keptRows: z.record(z.string(), z.array(cachedRowSchema)).catch({}),
      /** Sent messages by thread id, in snapshots from before `SENT_KEY`. */
      sent: z.record(z.string(), z.array(sentRowSchema)).catch({}),
    }),
  ),
});

/** The part of a snapshot that each save reads. Validating all sessions too would take far longer. */
const storedRowsSchema = z.object({
  userId: z.string(),
  bots: z.array(snapshotSchema.shape.bots.element.pick({ project: true, keptRows: true })),
});

const threadSchema = z.object({
  botId: z.string(),
  threadId: z.string(),
  rows: z.array(rowSchema),
  readAt: z.string().optional(),
  /** The "provider/model" that the thread has last used. */
  model: z.string().optional(),
});
type CachedThread = z.infer<typeof threadSchema>;

const sentSchema = z
  .array(
    z.object({
      botId: z.string(),
      threadId: z.string(),
      row: sentRowSchema,
      /**
       * The numbers of the messages that the thread contained when this one was sent. They must be stored, because the
       * cached rows may already include the message's echo. Without the numbers, the echo would count as an older
       * message, and the message would be sent again.
       */
      seen: z.array(z.number()).optional(),
    }),
  )
  .catch([]);
type SentMessages = z.infer<typeof sentSchema>;

/** The keys of the messages that this page sends or has sent. The page changes only these in the cache. */
const ownSends = new Set<string>();
/** The keys of restored messages that another tab may still be sending. */
const restoredSends = new Set<string>();

/**
 * Returns the key that identifies a sent message in all tabs. The row id is only the fallback, because two tabs can
 * give their next message in a thread the same row id.
 */
function sendKeyOf({ sendId, id }: TextMessage): string {
  return sendId ?? id;
}

type Snapshot = z.infer<typeof snapshotSchema>;

/** What this page last wrote for a thread. The rows are those from before `toCachedRow` shortened them. */
interface WrittenThread {
  readonly rows: readonly ChatMessage[];
  readonly readAt: string | undefined;
  /** The number of rows of the thread's replaced versions. */
  readonly replacedCount: number;
}

const written = new Map<string, WrittenThread>();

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

/** Saves the boot cache. Never throws: without a cache, the next start-up just waits for the platform. */
export async function saveBootCache(): Promise<void> {
  const userId = currentIdentity()?.userId;
  if (!userId) return;
  const bots = listBots();
  const snapshot: Snapshot = { userId, savedAt: Date.now(), order: bots.map(botIdOf), bots: bots.map(toCachedBot) };
  const pending = bots.flatMap(pendingMessagesOf);
  // Read the rows now, not during the transaction: a message that is sent meanwhile would be stored as a row of its
  // thread, but not as pending. If the page then closed, the message would never be sent.
  const threads = threadsToCache(bots);
  const pendingKeys = new Set(pending.map(({ row }) => sendKeyOf(row)));
  for (const key of restoredSends) if (!pendingKeys.has(key)) claimKey(key); // the message has arrived or is too old
  const sent = pending.filter(({ row }) => !restoredSends.has(sendKeyOf(row)));
  for (const { row } of sent) ownSends.add(sendKeyOf(row));
  const lastSaved = [...knownLocalRows];
  await withStore(DATABASE, STORE, "readwrite", async (store) => {
    store.put(await withLocalRowsOfOtherTabs(store, snapshot), KEY);
    const ofOtherTabs = (await readPendingMessages(store)).filter(({ row }) => !ownSends.has(sendKeyOf(row)));
    store.put([...ofOtherTabs, ...sent], SENT_KEY);
    await writeThreads(store, threads);
    await deleteReplacedRows(store, bots);
  }).catch(() => {
    // It is unknown what was written, so the next save writes everything.
    written.clear();
    knownLocalRows.clear();
    // A message that the user has sent again since then must not return as unsent.
    for (const [threadId, rows] of lastSaved) knownLocalRows.set(threadId, rows);
  });
}

/** Each thread's local rows as this page last restored or saved them. */
const knownLocalRows = new Map<string, readonly SavedLocalRow[]>();
/** The keys of all local rows that this page has ever had. It may have removed some, such as a message sent again. */
const ownLocalRows = new Set<string>();

/**
 * Merges this page's local rows with the stored ones, because another tab may have stored a message that could not be
 * sent. If this page does not know a thread, or has not changed its local rows, the stored rows are kept. Otherwise,
 * this page's rows are stored, followed by the unsent messages of other tabs.
 */
async function withLocalRowsOfOtherTabs(store: IDBObjectStore, snapshot: Snapshot): Promise<Snapshot> {
  const stored = storedRowsSchema.safeParse(await requestResult(store.get(KEY))).data;
  const storedBots = stored?.userId === snapshot.userId ? stored.bots : [];
  const bots = snapshot.bots.map((bot) => {
    const isSame = ({ project }: Pick<typeof bot, "project">) => project.project_id === bot.project.project_id;
    const storedRows = storedBots.find(isSame)?.keptRows;
    const ofOtherTabs = Object.entries(storedRows ?? {}).filter(([threadId]) => !knownLocalRows.has(threadId));
    const keptRows = { ...Object.fromEntries(ofOtherTabs), ...bot.keptRows };
    const threadIds = [...bot.sessions.map(({ session_id: id }) => id), ...Object.keys(bot.keptRows)];
    for (const threadId of new Set(threadIds)) {
      const own = bot.keptRows[threadId] ?? [];
      const known = knownLocalRows.get(threadId) ?? [];
      noteLocalRows(threadId, own);
      if (!storedRows) continue;
      const others = storedRows[threadId] ?? [];
      const isChanged = JSON.stringify(own) !== JSON.stringify(known);
      keptRows[threadId] = isChanged ? [...own, ...unsentRowsOfOtherTabs(others)] : others;
    }
    return { ...bot, keptRows };
  });
  return { ...snapshot, bots };
}

/** The unsent messages, with their errors, that this page has never had. All tabs add the other kinds of local rows. */
function unsentRowsOfOtherTabs(stored: readonly SavedLocalRow[]): SavedLocalRow[] {
  return stored.filter(({ row }) => numberOfRow(row.id) !== undefined && !ownLocalRows.has(localRowKey(row)));
}

function noteLocalRows(threadId: string, rows: readonly SavedLocalRow[]): void {
  knownLocalRows.set(threadId, rows);
  for (const { row } of rows) ownLocalRows.add(localRowKey(row));
}

function localRowKey(row: ChatMessage): string {
  return row.kind === "text" ? sendKeyOf(row) : row.id;
}

let restoredSaveTime: number | undefined;

/** The approximate time when the app was last open: the save time of the restored snapshot, if there is one. */
export function lastOpenTime(): number | undefined {
  return restoredSaveTime;
}

/**
 * Fills an empty registry from the signed-in user's snapshot. Returns false if the registry is not empty or there is
 * nothing to restore.
 */
export async function restoreBootCache(): Promise<boolean> {
  if (hasBotRecords()) return false;
  const [saved, sent = [], savedThreads = [], savedReplaced = []] =
    (await withStore(DATABASE, STORE, "readonly", (store) =>
      Promise.all([
        requestResult<unknown>(store.get(KEY)),
        readPendingMessages(store),
        requestResult<unknown[]>(store.getAll(allKeys(THREAD_PREFIX))),
        requestResult<unknown[]>(store.getAll(allKeys(REPLACED_PREFIX))),
      ]),
    ).catch(ignored("the bots then load from the platform"))) ?? [];
  const snapshot = snapshotSchema.safeParse(saved).data;
  if (!snapshot?.bots.length || snapshot.userId !== currentIdentity()?.userId || hasBotRecords()) return false;

  const threads = savedThreads.flatMap((thread) => threadSchema.safeParse(thread).data ?? []);
  const replaced = savedReplaced.flatMap((thread) => threadSchema.safeParse(thread).data ?? []);
  for (const { threadId, model } of threads) if (model) setCachedModel(threadId, model);
  const bots = new Map(snapshot.bots.map((bot) => [bot.project.project_id, restoredBot(bot, threads, replaced, sent)]));
  setBots(snapshot.order.flatMap((id) => bots.get(id) ?? []));
  restoredSaveTime = snapshot.savedAt;
  const age = Math.round((Date.now() - snapshot.savedAt) / 1000);
  console.info(`[orvane bots] restored ${bots.size} bots from the boot cache (${age}s old)`);
  return true;
}

function toCachedBot(bot: BotRecord): Snapshot["bots"][number] {
  const { project, sessions, activeThreadId, messages, keptRows } = bot;
  const notLoaded = [...keptRows.keys()].filter((threadId) => findSession(bot, threadId));
  const threadIds = new Set([...messages.keys(), ...notLoaded]);
  const localRows = [...threadIds].map((threadId): [string, SavedLocalRow[]] => [
    threadId,
    [...localRowsToSave(bot, threadId)],
  ]);
  return {
    project,
    sessions: [...sessions],
    activeThreadId,
    messages: {},
    readAt: {},
    keptRows: Object.fromEntries(localRows.filter(([, rows]) => rows.length > 0)),
    sent: {},
  };
}

/** Writes the threads that changed since this page last wrote them, and deletes those that are no longer cached. */
async function writeThreads(store: IDBObjectStore, threads: ReturnType<typeof threadsToCache>): Promise<void> {
  const stored = new Set(await requestResult(store.getAllKeys(allKeys(THREAD_PREFIX))));
  for (const key of stored) if (!threads.has(String(key))) store.delete(key);
  for (const [key, { bot, threadId, rows, readAt }] of threads) {
    const last = written.get(key);
    if (last?.rows === rows && last.readAt === readAt && stored.has(key)) continue;
    const branch = activeBranch({ messages: rows, activeLeafId: rows.at(-1)?.id });
    const replacedCount = rows.length - branch.length;
    written.set(key, { rows, readAt, replacedCount });
    const cached = branch.slice(-MAX_CACHED_ROWS).map((row) => withStoredIds(threadId, toCachedRow(row)));
    const model = lastRuntimeModelId(threadId);
    store.put({ botId: botIdOf(bot), threadId, rows: cached, readAt, model } satisfies CachedThread, key);
    const isSaved = last?.replacedCount === replacedCount && stored.has(key);
    if (replacedCount === 0 || isSaved) continue;
    const current = new Set(branch);
    const replaced = rows.filter((row) => !current.has(row));
    await addReplacedRows(store, bot, threadId, replaced);
  }
}

async function addReplacedRows(
  store: IDBObjectStore,
  bot: BotRecord,
  threadId: string,
  replaced: readonly ChatMessage[],
): Promise<void> {
  const key = REPLACED_PREFIX + threadId;
  const stored = threadSchema.safeParse(await requestResult(store.get(key))).data?.rows ?? [];
  const own = replaced.map((row) => withStoredIds(threadId, toCachedRow(row)));
  const rows = [...withMissingRows(own, stored)];
  store.put({ botId: botIdOf(bot), threadId, rows } satisfies CachedThread, key);
}

/** Deletes the replaced versions of deleted threads. A thread that this page has never known may be another tab's. */
async function deleteReplacedRows(store: IDBObjectStore, bots: readonly BotRecord[]): Promise<void> {
  for (const key of await requestResult(store.getAllKeys(allKeys(REPLACED_PREFIX)))) {
    const threadId = String(key).slice(REPLACED_PREFIX.length);
    const isListed = bots.some((bot) => findSession(bot, threadId));
    if (!isListed && knownLocalRows.has(threadId)) store.delete(key);
  }
}

/** The threads to cache, by record key: the open one of each bot, and the most recently changed others. */
function threadsToCache(bots: readonly BotRecord[]) {
  const loaded = bots.flatMap((bot) => {
    return [...bot.messages].map(([threadId, rows]) => ({
      bot,
      threadId,
      rows,
      readAt: bot.readAt.get(threadId),
      isOpen: threadId === bot.activeThreadId,
      changedAt: findSession(bot, threadId)?.updated_at ?? "",
    }));
  });
  const others = loaded.filter(({ isOpen }) => !isOpen).sort((a, b) => b.changedAt.localeCompare(a.changedAt));
  const kept = [...loaded.filter(({ isOpen }) => isOpen), ...others.slice(0, MAX_CACHED_THREADS)];
  return new Map(kept.map((thread) => [THREAD_PREFIX + thread.threadId, thread]));
}

function pendingMessagesOf(bot: BotRecord): SentMessages {
  return [...bot.messages.keys()].flatMap((threadId) => {
    const live = getLiveRecord(threadId);
    const pending = [...(live?.conversation.sent ?? []), ...(live?.edit ? [live.edit] : [])];
    return pending.map(({ row, seen }) => ({ botId: botIdOf(bot), threadId, row, seen: [...seen] }));
  });
}

/** The messages that other tabs have sent and that the runtime has not echoed yet. This page may show some of them. */
export async function readSendsOfOtherTabs(): Promise<SentMessages> {
  const sent = await withStore(DATABASE, STORE, "readonly", readPendingMessages).catch(
    ignored("without storage, each tab knows only its own", []),
  );
  return sent.filter(({ row }) => !ownSends.has(sendKeyOf(row)));
}

interface RestoredSend {
  readonly live: LiveThread;
  /** The message's row. It has a new id if another message of the thread already uses its id. */
  readonly row: TextMessage;
}

/** Shows a message that another tab or an earlier page load has sent, until the runtime echoes it. */
function restorePendingSend(
  bot: BotRecord,
  { threadId, row, seen }: Omit<SentMessages[number], "botId">,
): RestoredSend {
  restoredSends.add(sendKeyOf(row));
  const live = liveRecordFor(bot, threadId);
  const { conversation } = live;
  const rows = bot.messages.get(threadId) ?? [];
  const isIdTaken = [...rows, ...conversation.sent.map((other) => other.row)].some(
    (other) => other.id === row.id && !(other.kind === "text" && other.sendId === row.sendId),
  );
  const restored = isIdTaken ? { ...row, id: withRowNumber(row.id, conversation.nextThreadMessageIndex(rows)) } : row;
  if (seen) conversation.restorePendingUserMessage(restored, seen);
  else conversation.notePendingUserMessage(restored, rows);
  return { live, row: restored };
}

/**
 * Makes this page responsible for a message from `readSendsOfOtherTabs`, whose tab has closed. Returns undefined if
 * this page has already sent the message, or has seen its echo.
 */
export function takeOverSend(bot: BotRecord, send: SentMessages[number]): RestoredSend | undefined {
  const key = sendKeyOf(send.row);
  const live = liveRecordFor(bot, send.threadId);
  const shown = live.conversation.sent.find(({ row }) => sendKeyOf(row) === key);
  if (ownSends.has(key) || (restoredSends.has(key) && !shown)) return undefined;
  const restored = shown ? { live, row: shown.row } : restorePendingSend(bot, send);
  claimSend(send.row);
  return restored;
}

/** Whether the message was restored from the cache, and another tab may still be sending it. */
export function isRestoredSend(row: TextMessage): boolean {
  return restoredSends.has(sendKeyOf(row));
}

/**
 * Makes this page responsible for sending a message that it shows. Call it only if no other tab is sending the message.
 */
export function claimSend(row: TextMessage): void {
  claimKey(sendKeyOf(row));
}

function claimKey(key: string): void {
  restoredSends.delete(key);
  ownSends.add(key);
}

async function readPendingMessages(store: IDBObjectStore): Promise<SentMessages> {
  return sentSchema.parse(await requestResult(store.get(SENT_KEY)));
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
function toCachedRow(row: ChatMessage): ChatMessage {
  if (row.kind === "screen") return { ...row, png: undefined };
  const output = row.kind === "activity" ? row.tool.output : undefined;
  if (row.kind !== "activity" || !output || output.length <= OUTPUT_LIMIT) return row;
  return { ...row, tool: { ...row.tool, output: `${output.slice(0, OUTPUT_LIMIT)}…` } };
}

function restoredBot(
  cached: Snapshot["bots"][number],
  threads: readonly CachedThread[],
  replaced: readonly CachedThread[],
  sent: SentMessages,
): BotRecord {
  const { project, sessions, activeThreadId, keptRows } = cached;
  // Another tab may have saved rows of threads that are not in the snapshot. They count as unknown until listed.
  for (const { session_id: id } of sessions) noteLocalRows(id, keptRows[id] ?? []);
  const own = threads.filter(({ botId }) => botId === project.project_id);
  const replacedRows = new Map(replaced.map(({ threadId, rows }) => [threadId, rows]));
  const messages = {
    ...cached.messages,
    ...Object.fromEntries(
      own.map(({ threadId, rows }) => [threadId, withMissingRows(rows, replacedRows.get(threadId) ?? [])]),
    ),
  };
  const readAt = {
    ...cached.readAt,
    ...Object.fromEntries(
      own.flatMap((thread) => (thread.readAt === undefined ? [] : [[thread.threadId, thread.readAt]])),
    ),
  };
  const bot: BotRecord = {
    ...createBotRecord(project),
    sessions,
    activeThreadId,
    messages: new Map(Object.entries(messages)),
    readAt: new Map(Object.entries(readAt)),
    keptRows: new Map(Object.entries(keptRows)),
    replacedRows,
  };
  const earlier = Object.entries(cached.sent).flatMap(([threadId, rows]) =>
    rows.map((row) => ({ threadId, row, seen: undefined })),
  );
  for (const each of [...earlier, ...sent.filter(({ botId }) => botId === project.project_id)]) {
    restorePendingSend(bot, each);
    // The last tab that saved the cache may not know this thread. Its message must still be sent.
    if (!bot.messages.has(each.threadId)) bot.messages.set(each.threadId, []);
  }
  return bot;
}
