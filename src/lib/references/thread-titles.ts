import type { ThreadAddress } from "./thread-links";

/** A thread that messages can reference by title. */
export interface ThreadTitleEntry {
  /** The bot or room that owns the thread. */
  readonly botId: string;
  readonly botName: string;
  readonly threadId: string;
  readonly title: string;
  readonly activeAt?: number;
}

/** The thread that a reference resolves to. */
export interface ThreadRef {
  readonly botId: string;
  readonly botName: string;
  readonly threadId: string;
  readonly title: string;
  /** True if several threads have this title, so that this thread is only a guess. */
  readonly ambiguous: boolean;
}

interface TitleGroup {
  /** The title that the threads in this group share, in lower case. */
  readonly lower: string;
  readonly candidates: readonly ThreadTitleEntry[];
}

/** A segment of displayed text, with its thread if it is a reference. */
export interface ReferencePiece {
  readonly text: string;
  readonly ref?: ThreadRef;
}

/** Groups threads by title, longest title first, so that "Plan B" matches before "Plan". */
function indexThreadTitles(entries: readonly ThreadTitleEntry[]): TitleGroup[] {
  const groups = new Map<string, ThreadTitleEntry[]>();
  const known = new Set<string>();
  for (const entry of entries) {
    const title = entry.title.trim();
    const key = `${entry.botId}/${entry.threadId}`;
    if (!isUsableTitle(title) || known.has(key)) continue;
    known.add(key);
    const lower = title.toLowerCase();
    groups.set(lower, [...(groups.get(lower) ?? []), { ...entry, title }]);
  }
  return [...groups]
    .map(([lower, candidates]) => ({ lower, candidates }))
    .sort((one, other) => other.lower.length - one.lower.length);
}

/** Rejects all-digit titles, which would turn every "#42" into a link. */
export function isUsableTitle(title: string): boolean {
  return title !== "" && !/^\d+$/.test(title);
}

/** Among threads with the same title, prefers the current owner's, then the most recently active. */
function pickThreadCandidate(candidates: readonly ThreadTitleEntry[], currentOwnerId?: string): ThreadRef | null {
  const own = candidates.filter(({ botId }) => botId === currentOwnerId);
  const pool = own.length > 0 ? own : candidates;
  const [first] = pool;
  if (!first) return null;
  if (pool.length === 1) return threadRef(first, false);
  const times = pool.map(({ activeAt }) => activeAt ?? Number.NaN);
  const latest = Math.max(...times);
  const [newest, ...others] = pool.filter(({ activeAt }) => activeAt === latest);
  return newest && others.length === 0 ? threadRef(newest, false) : threadRef(first, true);
}

export function resolveThreadRef(
  entries: readonly ThreadTitleEntry[],
  { threadId, botId }: ThreadAddress,
  currentOwnerId?: string,
): ThreadRef | null {
  const threads = entries.filter((entry) => entry.threadId === threadId && (!botId || entry.botId === botId));
  return pickThreadCandidate(threads, currentOwnerId);
}

/** Finds every "#" that is followed by the title of a known thread. */
export function findThreadReferences(
  text: string,
  entries: readonly ThreadTitleEntry[],
  currentOwnerId?: string,
): ReferencePiece[] {
  const groups = text.includes("#") ? indexThreadTitles(entries) : [];
  if (groups.length === 0) return [{ text }];
  const pieces: ReferencePiece[] = [];
  let plainStart = 0;
  for (let hash = text.indexOf("#"); hash >= 0; hash = text.indexOf("#", Math.max(hash + 1, plainStart))) {
    if (/[\p{L}\p{N}_#&]$/u.test(text.slice(Math.max(0, hash - 2), hash))) continue;
    const group = groups.find(({ lower }) => hasTitleAt(text, hash + 1, lower));
    const ref = group && pickThreadCandidate(group.candidates, currentOwnerId);
    if (!ref) continue;
    if (plainStart < hash) pieces.push({ text: text.slice(plainStart, hash) });
    plainStart = hash + 1 + group.lower.length;
    pieces.push({ text: text.slice(hash, plainStart), ref });
  }
  if (plainStart < text.length || pieces.length === 0) pieces.push({ text: text.slice(plainStart) });
  return pieces;
}

function hasTitleAt(text: string, start: number, lowerTitle: string): boolean {
  const end = start + lowerTitle.length;
  return text.slice(start, end).toLowerCase() === lowerTitle && !/^[\p{L}\p{N}_]/u.test(text.slice(end, end + 2));
}

function threadRef({ botId, botName, threadId, title }: ThreadTitleEntry, ambiguous: boolean): ThreadRef {
  return { botId, botName, threadId, title: title.trim(), ambiguous };
}
