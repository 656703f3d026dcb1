import { z } from "zod";
import { lineDiff } from "./line-diff";

const entrySchema = z.object({
  id: z.string(),
  at: z.number(),
  botId: z.string(),
  /** Below the memory folder. */
  path: z.string(),
  actor: z.enum(["bot", "person"]),
  /** In a turn, on the memory screen, or by undoing an earlier change. */
  via: z.enum(["chat", "ui", "revert"]),
  threadId: z.string().optional(),
  kind: z.enum(["created", "edited", "deleted"]),
  /** Null for a new file. Missing where it is not known, or too long to keep: such a change cannot be undone. */
  before: z.string().nullable().optional(),
  after: z.string().nullable(),
  added: z.number(),
  removed: z.number(),
  diff: z.string(),
});

/** One change to a file of a bot's memory. */
export type MemoryEntry = Readonly<z.infer<typeof entrySchema>>;

export interface MemoryChange extends Pick<MemoryEntry, "botId" | "path" | "actor" | "via" | "threadId"> {
  /** Null when there was no file; missing when the text is not known. */
  readonly before?: string | null | undefined;
  /** Null when there is no file any more. */
  readonly after: string | null;
}

const STORAGE_KEY = "orvane.memory-journal.v1";
const ENTRIES_PER_BOT = 40;
const LONGEST_TEXT = 65_536;
const LONGEST_JOURNAL = 1_000_000;

/** The entries of each bot, newest first. */
type Entries = Record<string, readonly MemoryEntry[]>;

/** Who changed which memory file on this device, and how. It never touches the files themselves. */
export function createMemoryJournal(storage: Pick<Storage, "getItem" | "setItem"> | undefined, now = Date.now) {
  let stored: Entries | undefined;
  const seen = new Map<string, string | null>();
  const all = () => {
    stored ??= readEntries(storage);
    return stored;
  };
  const entries = (botId: string) => all()[botId] ?? [];
  const noteSeen = (botId: string, path: string, text: string | null) => void seen.set(`${botId}\n${path}`, text);

  return {
    /** Answers nothing when the change changed nothing. */
    record(change: MemoryChange): MemoryEntry | undefined {
      const { botId, path, before, after } = change;
      if (before === after) return undefined;
      const entry = entryOf(change, now());
      all()[botId] = [entry, ...entries(botId)].slice(0, ENTRIES_PER_BOT);
      noteSeen(botId, path, after);
      save(storage, all());
      return entry;
    },
    entries,
    find: (botId: string, id: string) => entries(botId).find((entry) => entry.id === id),
    noteSeen,
    /** The text that the file last had while this page was open. */
    seenThisRun: (botId: string, path: string) => seen.get(`${botId}\n${path}`),
  };
}

export const memoryJournal = createMemoryJournal(pageStorage());

function entryOf({ before, after, ...change }: MemoryChange, at: number): MemoryEntry {
  const isKept = before !== undefined && [before, after].every((text) => (text?.length ?? 0) <= LONGEST_TEXT);
  return {
    ...change,
    id: `${at.toString(36)}-${Math.random().toString(36).slice(2, 8).padEnd(6, "0")}`,
    at,
    kind: after === null ? "deleted" : before === null ? "created" : "edited",
    ...(isKept && { before }),
    after: isKept ? after : null,
    ...lineDiff(before ?? "", after ?? ""),
  };
}

function readEntries(storage: Pick<Storage, "getItem"> | undefined): Entries {
  try {
    const stored: unknown = JSON.parse(storage?.getItem(STORAGE_KEY) ?? "{}");
    return z.record(z.string(), z.array(entrySchema)).safeParse(stored).data ?? {};
  } catch {
    return {};
  }
}

/** Writes the journal, after dropping as many of the oldest changes of all bots as do not fit. */
function save(storage: Pick<Storage, "setItem"> | undefined, entries: Entries): void {
  let text = JSON.stringify(entries);
  while (text.length > LONGEST_JOURNAL) {
    dropOldest(entries);
    text = JSON.stringify(entries);
  }
  try {
    storage?.setItem(STORAGE_KEY, text);
  } catch {
    // a full storage costs the journal, never the change
  }
}

function dropOldest(entries: Entries): void {
  const [botId, ofBot] = Object.entries(entries).reduce((oldest, other) =>
    (other[1].at(-1)?.at ?? Infinity) < (oldest[1].at(-1)?.at ?? Infinity) ? other : oldest,
  );
  if (ofBot.length > 1) entries[botId] = ofBot.slice(0, -1);
  else delete entries[botId];
}

function pageStorage(): Storage | undefined {
  try {
    return globalThis.localStorage;
  } catch {
    return undefined;
  }
}
