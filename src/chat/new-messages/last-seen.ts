import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";

const STORAGE_KEY = "orvanebot.last-seen.v1";
const LAST_SEEN_LIMIT = 400;

/** The last message that the user has seen in a thread. */
export interface LastSeenMark {
  readonly id: string;
  readonly at: number;
}

const storedMark = z.object({ id: z.string(), at: z.number(), savedAt: z.number().catch(0) });
type StoredMark = z.infer<typeof storedMark>;

const storedMarks = z.record(z.string(), z.unknown()).transform((entries) =>
  Object.entries(entries).flatMap(([threadId, entry]) => {
    const mark = storedMark.safeParse(entry).data;
    return mark ? [[threadId, mark] as const] : [];
  }),
);

export function readLastSeen(threadId: string): LastSeenMark | undefined {
  return readMarks().get(threadId);
}

/** Ignores a mark that is older than the stored one. */
export function saveLastSeen(threadId: string, { id, at }: LastSeenMark): void {
  const marks = readMarks();
  const known = marks.get(threadId);
  if (known && (known.id === id || known.at > at)) return;
  marks.set(threadId, { id, at, savedAt: Date.now() });
  const newest = [...marks].toSorted(([, one], [, other]) => other.savedAt - one.savedAt).slice(0, LAST_SEEN_LIMIT);
  writeStored(STORAGE_KEY, Object.fromEntries(newest));
}

function readMarks(): Map<string, StoredMark> {
  return new Map(readStored<readonly (readonly [string, StoredMark])[]>(STORAGE_KEY, storedMarks, []));
}
