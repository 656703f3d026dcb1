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
  /** Names a change that every window sees: it is kept once. */
  readonly source?: string;
}

const STORAGE_KEY = "orvane.memory-journal.v1";
const ENTRIES_PER_BOT = 40;
const LONGEST_TEXT = 65_536;
const LONGEST_JOURNAL = 1_000_000;

/** The entries of each bot, newest first. */
type Entries = Readonly<Record<string, readonly MemoryEntry[]>>;

/** Who changed which memory file on this device, and how. It never touches the files themselves. */
export function createMemoryJournal(storage: Pick<Storage, "getItem" | "setItem"> | undefined, now = Date.now) {
  let known: Entries = {};
  /** The stored text that `known` says the same as; nothing when storage would not take it. */
  let knownText: string | null | undefined = null;
  const seen = new Map<string, string | null>();
  /** Another window may have written since. */
  const all = () => {
    const text = storage?.getItem(STORAGE_KEY) ?? null;
    if (knownText !== undefined && text !== knownText) {
      known = readEntries(text);
      knownText = text;
    }
    return known;
  };
  const entries = (botId: string) => all()[botId] ?? [];
  const noteSeen = (botId: string, path: string, text: string | null) => void seen.set(`${botId}\n${path}`, text);

  return {
    /** Answers nothing when the change changed nothing, and when it is known. */
    record({ source, ...change }: MemoryChange): MemoryEntry | undefined {
      const { botId, path, before, after } = change;
      noteSeen(botId, path, after);
      const mark = markOf(source);
      if (before === after || entries(botId).some(({ id }) => source && id.endsWith(`-${mark}`))) return undefined;
      const entry = entryOf(change, now(), mark);
      known = fitting({ ...all(), [botId]: [entry, ...entries(botId)].slice(0, ENTRIES_PER_BOT) });
      knownText = save(storage, known);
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

/** Six letters and digits: the end of what the change is called, else any. */
function markOf(source = Math.random().toString(36)): string {
  return source
    .toLowerCase()
    .replace(/[^a-z0-9]/g, "")
    .slice(-6)
    .padEnd(6, "0");
}

function entryOf({ before, after, ...change }: Omit<MemoryChange, "source">, at: number, mark: string): MemoryEntry {
  const isKept = before !== undefined && [before, after].every((text) => (text?.length ?? 0) <= LONGEST_TEXT);
  return {
    ...change,
    id: `${at.toString(36)}-${mark}`,
    at,
    kind: after === null ? "deleted" : before === null ? "created" : "edited",
    ...(isKept && { before }),
    after: isKept ? after : null,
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

/** Answers the text that is stored now; nothing when there is no room. That costs the journal, never the change. */
function save(storage: Pick<Storage, "setItem"> | undefined, entries: Entries): string | undefined {
  try {
    const text = JSON.stringify(entries);
    storage?.setItem(STORAGE_KEY, text);
    return storage && text;
  } catch {
    return undefined;
  }
}

/** Without as many of the oldest changes of all bots as make the journal too long. */
function fitting(entries: Entries): Entries {
  return JSON.stringify(entries).length > LONGEST_JOURNAL ? fitting(withoutOldest(entries)) : entries;
}

function withoutOldest(entries: Entries): Entries {
  const [botId, ofBot] = Object.entries(entries).reduce((oldest, other) =>
    (other[1].at(-1)?.at ?? Infinity) < (oldest[1].at(-1)?.at ?? Infinity) ? other : oldest,
  );
  const { [botId]: _, ...others } = entries;
  return ofBot.length > 1 ? { ...others, [botId]: ofBot.slice(0, -1) } : others;
}

function pageStorage(): Storage | undefined {
  try {
    return globalThis.localStorage;
  } catch {
    return undefined;
  }
}
