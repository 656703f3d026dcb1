import { jsonResponse } from "../router/responses";
import { registerGet } from "../router/router";
import { ensureBotsLoaded } from "../runtime/bots/load-bots";
import { searchThreads } from "../runtime/search/search-threads";

const MAX_HITS = 200;
const DEFAULT_HITS = 40;

export function registerSearchRoute(): void {
  registerGet("/api/search", async ({ url }) => {
    await ensureBotsLoaded();
    const query = url.searchParams.get("q")?.trim() ?? "";
    const limit = Math.min(MAX_HITS, Number(url.searchParams.get("limit")) || DEFAULT_HITS);
    const threadId = url.searchParams.get("threadId") ?? undefined;
    const { hits: found, isPartial } = searchThreads(query, threadId);
    // Filter before limiting the number: hidden tool calls could otherwise leave no room for messages.
    const shown = url.searchParams.get("tools") === "0" ? found.filter(({ kind }) => kind !== "activity") : found;
    // The user steps through the hits of one thread, up to its newest message.
    const hits = threadId === undefined ? shown.slice(0, Math.max(1, limit)) : shown;
    return jsonResponse({ hits, isPartial });
  });
}
