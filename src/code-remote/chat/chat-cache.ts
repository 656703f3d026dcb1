import { type IdeAgentDetail, ideAgentDetailSchema } from "@shared/code-remote/records";
import { z } from "zod";
import { IDE_CHAT_CACHE_KEY } from "@/lib/phone/paired-computer";
import { readStored, readStoredText, writeStored } from "@/lib/storage/stored";

/** Caches the chats that were open last, so that they appear at once when the user opens them again. */

const MAX_CHATS = 5;
const MAX_ITEMS = 60;

export interface CachedIdeChat {
  readonly detail: IdeAgentDetail;
  /** The `ideChatItemKey` of the last item that the user had on screen. */
  readonly seen: string | null;
}

const entrySchema = z.tuple([
  z.string(),
  z.object({ detail: ideAgentDetailSchema, seen: z.string().nullable().catch(null) }),
]);

/** Skips invalid entries, which another version of the app may have stored. */
const cacheSchema = z.array(z.unknown()).transform((pairs) =>
  pairs.flatMap((pair) => {
    const entry = entrySchema.safeParse(pair).data;
    return entry ? [entry] : [];
  }),
);

/** The cached chats by agent id, the newest last. */
let cache: ReadonlyMap<string, CachedIdeChat> = new Map();
/** The stored text from which `cache` was parsed. It is deleted when the phone is unpaired from the computer. */
let cachedText: string | undefined;

function readCache(): ReadonlyMap<string, CachedIdeChat> {
  const text = readStoredText(IDE_CHAT_CACHE_KEY);
  if (text !== cachedText) cache = new Map(readStored(IDE_CHAT_CACHE_KEY, cacheSchema, []));
  cachedText = text;
  return cache;
}

export function cachedIdeChat(agentId: string): CachedIdeChat | undefined {
  return readCache().get(agentId);
}

/** Caches a chat. If `detail` or `seen` is omitted, the stored value stays. */
export function cacheIdeChat(agentId: string, detail?: IdeAgentDetail, seen?: string): void {
  const known = cachedIdeChat(agentId);
  const kept = detail ? { ...detail, items: detail.items.slice(-MAX_ITEMS) } : known?.detail;
  if (!kept) return;
  const others = [...readCache()].filter(([id]) => id !== agentId);
  const chat = { detail: kept, seen: seen ?? known?.seen ?? null };
  const entries = [...others, [agentId, chat] as const].slice(-MAX_CHATS);
  cache = new Map(entries);
  writeStored(IDE_CHAT_CACHE_KEY, entries);
  cachedText = readStoredText(IDE_CHAT_CACHE_KEY);
}
