import { type IdeAgentDetail, ideAgentDetailSchema } from "@shared/code-remote/records";
import { z } from "zod";
import { IDE_CHAT_CACHE_KEY } from "@/lib/phone/paired-computer";
import { readStored, readStoredText, writeStored } from "@/lib/storage/stored";

/** The chats that were open last, so that one shows at once when it opens again. */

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

/** Skips what another version of the app may have stored in another form. */
const cacheSchema = z.array(z.unknown()).transform((pairs) =>
  pairs.flatMap((pair) => {
    const entry = entrySchema.safeParse(pair).data;
    return entry ? [entry] : [];
  }),
);

/** By agent id, the newest last. */
let cache: ReadonlyMap<string, CachedIdeChat> = new Map();
/** The stored text to which `cache` belongs. It is deleted when the phone forgets the computer. */
let cachedText: string | undefined;

function chats(): ReadonlyMap<string, CachedIdeChat> {
  const text = readStoredText(IDE_CHAT_CACHE_KEY);
  if (text !== cachedText) cache = new Map(readStored(IDE_CHAT_CACHE_KEY, cacheSchema, []));
  cachedText = text;
  return cache;
}

export function cachedIdeChat(agentId: string): CachedIdeChat | undefined {
  return chats().get(agentId);
}

/** Keeps the stored transcript or mark where none is given. */
export function cacheIdeChat(agentId: string, detail?: IdeAgentDetail, seen?: string): void {
  const known = cachedIdeChat(agentId);
  const kept = detail ? { ...detail, items: detail.items.slice(-MAX_ITEMS) } : known?.detail;
  if (!kept) return;
  const others = [...chats()].filter(([id]) => id !== agentId);
  const chat = { detail: kept, seen: seen ?? known?.seen ?? null };
  const entries = [...others, [agentId, chat] as const].slice(-MAX_CHATS);
  cache = new Map(entries);
  writeStored(IDE_CHAT_CACHE_KEY, entries);
  cachedText = readStoredText(IDE_CHAT_CACHE_KEY);
}
