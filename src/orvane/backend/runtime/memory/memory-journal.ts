import { z } from "zod";
import { userStorage } from "@/lib/storage/stored";
import type { StoredKey } from "@/lib/storage/stored-keys";
import { lineDiff } from "./line-diff";

const entrySchema = z.object({
  id: z.string(),
  at: z.number(),
  botId: z.string(),
  /** The file's path relative to the memory folder. */
  path: z.string(),
  actor: z.enum(["bot", "person"]),
  /** The origin of the change: a turn, the memory screen, or reverting an earlier change. */
  via: z.enum(["chat", "ui", "revert"]),
  threadId: z.string().optional(),
  kind: z.enum(["created", "edited", "deleted"]),
  /**
   * The previous text; null for a new file. Missing if unknown or too long to store, in which case the change cannot be
   * reverted.
   */
  before: z.string().nullable().optional(),
  after: z.string().nullable(),
  added: z.number(),
  removed: z.number(),
  diff: z.string(),
});

/** One change to a file of a bot's memory. */
export type MemoryEntry = Readonly<z.infer<typeof entrySchema>>;

export interface MemoryChange extends Pick<MemoryEntry, "botId" | "path" | "actor" | "via" | "threadId"> {
  /** The previous text; null if the file did not exist, undefined if the text is unknown. */
  readonly before?: string | null | undefined;
  /** The new text; null if the file was deleted. */
  readonly after: string | null;
  /** The id of a change that several windows observe, so that it is recorded only once. */
  readonly source?: string;
}

const STORAGE_KEY: StoredKey = "orvane.memory-journal.v1";
const ENTRIES_PER_BOT = 40;
const MAX_TEXT_LENGTH = 65_536;
const MAX_JOURNAL_LENGTH = 1_000_000;

/** The journal entries by bot id, newest first. */
type Entries = Readonly<Record<string, readonly MemoryEntry[]>>;

/** Creates this device's log of changes to memory files. It only records changes and never touches the files. */
export function createMemoryJournal(storage: Pick<Storage, "getItem" | "setItem">, now = Date.now) {
  let known: Entries = {};
  /** The stored JSON that `known` corresponds to; undefined after a failed write to storage. */
  let knownText: string | null | undefined = null;
  const seen = new Map<string, string | null>();
  /** Returns all entries. Reloads them if another window has changed the stored journal. */
  const knownEntries = () => {
    const text = storage.getItem(STORAGE_KEY);
    if (knownText !== undefined && text !== knownText) {
      known = readEntries(text);
      knownText = text;
    }
    return known;
  };
  const entriesOfBot = (botId: string) => knownEntries()[botId] ?? [];
  const noteSeen = (botId: string, path: string, text: string | null) => void seen.set(`${botId}\n${path}`, text);

  return {
    /** Adds an entry. Returns undefined for a no-op change and for one that is already recorded. */
    record({ source, ...change }: MemoryChange): MemoryEntry | undefined {
      const { botId, path, before, after } = change;
      noteSeen(botId, path, after);
      const mark = idSuffixFrom(source);
      if (before === after || entriesOfBot(botId).some(({ id }) => source && id.endsWith(`-${mark}`))) return undefined;
      const entry = createMemoryEntry(change, now(), mark);
      known = trimToLimit({ ...knownEntries(), [botId]: [entry, ...entriesOfBot(botId)].slice(0, ENTRIES_PER_BOT) });
      knownText = storeEntries(storage, known);
      return entry;
    },
    entries: entriesOfBot,
    find: (botId: string, id: string) => entriesOfBot(botId).find((entry) => entry.id === id),
    noteSeen,
    /** Returns the last text that this page has seen for the file; undefined if it has seen none. */
    seenThisRun: (botId: string, path: string) => seen.get(`${botId}\n${path}`),
  };
}

export const memoryJournal = createMemoryJournal(userStorage);

/** A six-character id suffix: the end of `source`, or random without one. */
function idSuffixFrom(source = Math.random().toString(36)): string {
  return source
    .toLowerCase()
    .replace(/[^a-z0-9]/g, "")
    .slice(-6)
    .padEnd(6, "0");
}

function createMemoryEntry(
  { before, after, ...change }: Omit<MemoryChange, "source">,
  at: number,
  mark: string,
): MemoryEntry {
  const isRevertible = before !== undefined && [before, after].every((text) => (text?.length ?? 0) <= MAX_TEXT_LENGTH);
  return {
    ...change,
    id: `${at.toString(36)}-${mark}`,
    at,
    kind: after === null ? "deleted" : before === null ? "created" : "edited",
    ...(isRevertible && { before }),
    after: isRevertible ? after : null,
    ...lineDiff(before ?? "", after ?? ""),
  };
}

function readEntries(text: string | null): Entries {
  try {
    const stored: unknown = JSON.parse(text ?? "{}");
    return z.record(z.string(), z.array(entrySchema)).safeParse(stored).data ?? {};
  } catch {
    return {};
  }
}

/**
 * Stores the entries and returns their JSON, or undefined if storage is full. A full storage must not make the memory
 * change itself fail.
 */
function storeEntries(storage: Pick<Storage, "setItem">, entries: Entries): string | undefined {
  try {
    const text = JSON.stringify(entries);
    storage.setItem(STORAGE_KEY, text);
    return text;
  } catch {
    return undefined;
  }
}

/** Evicts the oldest entries across all bots until the journal fits its size limit. */
function trimToLimit(entries: Entries): Entries {
  return JSON.stringify(entries).length > MAX_JOURNAL_LENGTH ? trimToLimit(withoutOldest(entries)) : entries;
}

function withoutOldest(entries: Entries): Entries {
  const [botId, ofBot] = Object.entries(entries).reduce((oldest, other) =>
    (other[1].at(-1)?.at ?? Infinity) < (oldest[1].at(-1)?.at ?? Infinity) ? other : oldest,
  );
  const { [botId]: _, ...others } = entries;
  return ofBot.length > 1 ? { ...others, [botId]: ofBot.slice(0, -1) } : others;
}
