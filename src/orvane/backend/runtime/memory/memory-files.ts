import { statusOf } from "@shared/errors/status";
import type { MemoryDocument, MemoryIndexStats, MemoryOverview } from "@/lib/records/memory";
import { sha256Hex, utf8ByteLength } from "@/lib/text/utf8";
import type { FileEntry } from "@/orvane/sdk/runtime/files";
import type { SessionHandle } from "@/orvane/sdk/session/session-handle";
import { undefinedIfNotFound } from "../../platform/not-found";
import { HttpError } from "../../router/responses";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { ComputerAsleepError, requestComputer } from "../turns/computer/request-computer";
import { memoryJournal } from "./memory-journal";
import { MEMORY_INDEX_FILE, MEMORY_ROOT, memoryRelativePath } from "./memory-paths";

// A bot's memory files are on the computer of its active thread. Changing a file wakes the computer; reading does not.
// The user may open another thread while the computer wakes, so a change uses the thread that was active at its start.

type Files = SessionHandle["files"];

/** A file's text; null if the file does not exist. */
export type FileText = string | null;

interface FilesOptions {
  readonly mayWake: boolean;
  readonly threadId?: string | null;
}

interface MemoryFileChange {
  readonly threadId: string | null;
  readonly before: FileText;
  readonly after: FileText;
  readonly via: "ui" | "revert";
}

const BUDGET = { maxLines: 200, maxBytes: 20_000 };
const NOT_TEXT = 415;
const NO_THREAD = "Send this bot a message first — its computer is created with the first thread.";

export async function memoryOverview(bot: BotRecord): Promise<MemoryOverview> {
  const base = { botId: botIdOf(bot), workspacePath: MEMORY_ROOT, topics: [], logs: [] };
  const unavailableOverview = (reason: string) => ({
    ...base,
    index: indexStats("", ""),
    canRevert: false,
    revertUnavailableReason: reason,
  });
  if (!bot.activeThreadId) return unavailableOverview(NO_THREAD);
  try {
    const { index, entries } = await withFiles(bot, { mayWake: false }, async (files) => {
      const entries = await listFolder(files, MEMORY_ROOT);
      return { entries, index: await readListed(files, MEMORY_INDEX_FILE, entries).catch(nullIfNotText) };
    });
    const topics = entries
      .filter(({ type, name }) => type === "file" && /\.md$/i.test(name))
      .map(({ name, absolute }) => ({ path: absolute || `${MEMORY_ROOT}/${name}`, name, bytes: 0, modifiedAt: 0 }))
      .filter(({ path }) => path !== MEMORY_INDEX_FILE);
    const stats = indexStats(index ?? "", await sha256Hex(index ?? ""));
    return { ...base, index: stats, topics, canRevert: true, revertUnavailableReason: "" };
  } catch (error) {
    if (error instanceof ComputerAsleepError) return unavailableOverview(error.message);
    throw error;
  }
}

/** Reads a file to display it or, with `mayWake`, to change it. */
export async function readMemoryFile(bot: BotRecord, path: string, options: FilesOptions) {
  const folder = path.replace(/\/[^/]*$/, "");
  const text = await withFiles(bot, options, async (files) => readListed(files, path, await listFolder(files, folder)));
  const journalPath = memoryRelativePath(path);
  if (journalPath) memoryJournal.noteSeen(botIdOf(bot), journalPath, text);
  return text;
}

/** Writes the file, or deletes it if `after` is null, and records the change in the journal. */
export async function changeMemoryFile(
  bot: BotRecord,
  path: string,
  { threadId, before, after, via }: MemoryFileChange,
): Promise<void> {
  await withFiles<unknown>(bot, { mayWake: true, threadId }, (files) =>
    after === null
      ? undefinedIfNotFound(files.remove(path))
      : files.write(path, new Blob([after], { type: "text/markdown" })),
  );
  const journalPath = memoryRelativePath(path);
  if (journalPath)
    memoryJournal.record({ botId: botIdOf(bot), path: journalPath, actor: "person", via, before, after });
}

export async function memoryDocument(path: string, text: FileText): Promise<MemoryDocument> {
  return { path, text: text ?? "", hash: await sha256Hex(text ?? ""), exists: text !== null };
}

async function withFiles<Result>(
  bot: BotRecord,
  { mayWake, threadId = bot.activeThreadId }: FilesOptions,
  request: (files: Files) => Promise<Result>,
): Promise<Result> {
  if (!threadId) throw new HttpError(NO_THREAD, 409);
  try {
    return await requestComputer(bot, threadId, (handle) => request(handle.filesWithoutWaking), { mayWake });
  } catch (error) {
    if (!(error instanceof ComputerAsleepError)) throw error;
    const { name } = bot.project;
    throw new ComputerAsleepError(
      `${name}'s computer is asleep. Open the Computer tab to wake it, then reopen Memory.`,
    );
  }
}

async function listFolder(files: Files, path: string): Promise<readonly FileEntry[]> {
  return (await undefinedIfNotFound(files.list(path))) ?? [];
}

/** Reads a file only if the folder listing contains it, because browsers log each 404 as an error. */
async function readListed(files: Files, path: string, entries: readonly FileEntry[]): Promise<FileText> {
  return entries.some(({ name }) => path.endsWith(`/${name}`)) ? readText(files, path) : null;
}

async function readText(files: Files, path: string): Promise<FileText> {
  const file = await undefinedIfNotFound(files.read(path));
  if (!file) return null;
  // Throw instead of returning an empty text: the file would look empty, and saving would overwrite its content.
  if ((file.type ?? "text") !== "text") throw new HttpError(`${path.split("/").at(-1)} is not a text file`, NOT_TEXT);
  return file.content;
}

/** A rejection handler for reading a file. Returns null if the file is not text, and rethrows any other error. */
export function nullIfNotText(error: unknown): null {
  if (statusOf(error) !== NOT_TEXT) throw error;
  return null;
}

function indexStats(text: string, hash: string): MemoryIndexStats {
  const lines = text === "" ? 0 : text.split("\n").length;
  const bytes = utf8ByteLength(text);
  return { lines, bytes, ...BUDGET, loadedLines: lines, loadedBytes: bytes, truncated: false, hash };
}
