import { jsonResponse } from "../router/responses";
import { registerGet } from "../router/router";
import { ensureBotsLoaded } from "../runtime/bots/load-bots";
import { isThreadPartial } from "../runtime/group-chats/transcript";
import { searchThreads } from "../runtime/search/search-threads";

const MAX_HITS = 200;
const DEFAULT_HITS = 40;

export function registerSearchRoute(): void {
  registerGet("/api/search", async ({ url }) => {
    await ensureBotsLoaded();
    const query = url.searchParams.get("q")?.trim() ?? "";
    const limit = Math.min(MAX_HITS, Number(url.searchParams.get("limit")) || DEFAULT_HITS);
    const threadId = url.searchParams.get("threadId") ?? undefined;
    const kind = url.searchParams.get("kind");
    const found = searchThreads(query, threadId).filter((hit) => !kind || hit.kind === kind);
    const hits = found.slice(0, Math.max(1, limit));
    return jsonResponse({ hits, isPartial: threadId !== undefined && isThreadPartial(threadId) });
  });
}
