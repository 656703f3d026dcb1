import { z } from "zod";
import { optionalText } from "../platform/lenient-fields";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPost, registerPut } from "../router/router";
import { type BotRecord, findSession } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import {
  changeMemoryFile,
  type FileText,
  memoryDocument,
  memoryOverview,
  nullIfNotText,
  readMemoryFile,
} from "../runtime/memory/memory-files";
import { type MemoryEntry, memoryJournal } from "../runtime/memory/memory-journal";
import { MEMORY_INDEX_FILE, memoryPath } from "../runtime/memory/memory-paths";

const DEFAULT_JOURNAL_LIMIT = 50;
const MAX_JOURNAL_LIMIT = 100;
const NOT_SEEN = "This computer did not see the file just before this change, so it cannot be undone";

const writeSchema = z.object({ path: optionalText, text: z.string().catch(""), expectedHash: optionalText });

/** Routes for a bot's memory files, and for the journal of changes that this device keeps. */
export function registerMemoryRoutes(): void {
  registerGet("/api/bots/:id/memory", async ({ params }) =>
    jsonResponse(await memoryOverview(await loadBot(params.id))),
  );

  registerGet("/api/bots/:id/memory/journal", async ({ params, url }) => {
    const bot = await loadBot(params.id);
    const wanted = Number(url.searchParams.get("limit")) || DEFAULT_JOURNAL_LIMIT;
    const entries = memoryJournal.entries(params.id).slice(0, Math.min(Math.max(wanted, 1), MAX_JOURNAL_LIMIT));
    return jsonResponse({ entries: entries.map((entry) => serializeJournalEntry(bot, entry)) });
  });

  registerPost("/api/bots/:id/memory/journal/:entryId/revert", async ({ params }) => {
    const bot = await loadBot(params.id);
    const entry = memoryJournal.find(params.id, params.entryId);
    if (!entry) throw new HttpError("That change is no longer in the journal", 404);
    if (entry.before === undefined) throw new HttpError(NOT_SEEN, 409);
    const path = memoryPath(entry.path);
    const { activeThreadId: threadId } = bot;
    const current = await readMemoryFile(bot, path, { mayWake: true, threadId });
    if (current !== entry.after) {
      throw new HttpError(
        "The file changed after this, so undoing it would lose the newer text. Edit it by hand instead.",
        409,
      );
    }
    await changeMemoryFile(bot, path, { threadId, before: current, after: entry.before, via: "revert" });
    return changedFileResponse(bot, path, entry.before);
  });

  registerPost("/api/bots/:id/memory/open", () =>
    jsonResponse({ ok: false, error: "The memory folder lives in the cloud sandbox" }),
  );

  registerGet("/api/bots/:id/memory/file", async ({ params, url }) => {
    const path = memoryPath(url.searchParams.get("path") || MEMORY_INDEX_FILE);
    const text = await readMemoryFile(await loadBot(params.id), path, { mayWake: false });
    return jsonResponse(await memoryDocument(path, text));
  });

  registerPut("/api/bots/:id/memory/file", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { path: wanted, text, expectedHash } = writeSchema.parse(await body());
    const path = memoryPath(wanted || MEMORY_INDEX_FILE);
    const { activeThreadId: threadId } = bot;
    const before = await readMemoryFile(bot, path, { mayWake: true, threadId });
    const current = await memoryDocument(path, before);
    // If the file already has this text, the response to an earlier save was lost.
    if (expectedHash && current.exists && expectedHash !== current.hash && text !== current.text) {
      return jsonResponse({ current: current.text, currentHash: current.hash }, 409);
    }
    await changeMemoryFile(bot, path, { threadId, before, after: text, via: "ui" });
    return changedFileResponse(bot, path, text);
  });

  registerDelete("/api/bots/:id/memory/file", async ({ params, url }) => {
    const bot = await loadBot(params.id);
    const wanted = url.searchParams.get("path");
    const { activeThreadId: threadId } = bot;
    if (!threadId || !wanted) throw new HttpError("Nothing to delete");
    const path = memoryPath(wanted);
    const before = await readMemoryFile(bot, path, { mayWake: true, threadId }).catch(nullIfNotText);
    await changeMemoryFile(bot, path, { threadId, before, after: null, via: "ui" });
    return jsonResponse({ overview: await memoryOverview(bot) });
  });
}

async function changedFileResponse(bot: BotRecord, path: string, text: FileText): Promise<Response> {
  return jsonResponse({ ...(await memoryDocument(path, text)), overview: await memoryOverview(bot) });
}

function serializeJournalEntry(bot: BotRecord, { before, after: _, ...entry }: MemoryEntry) {
  const session = entry.threadId ? findSession(bot, entry.threadId) : undefined;
  return {
    ...entry,
    threadTitle: session?.custom_name || session?.name,
    beforeHash: null,
    afterHash: null,
    canRevert: before !== undefined,
    ...(before === undefined && { revertUnavailableReason: `${NOT_SEEN}.` }),
  };
}
