import { fetchLocalApi } from "@/lib/local-api/local-api";

/** What it took: the thread was connected anew, its computer starts again, or there was no thread. */
export type KickLevel = "reconnect" | "restart" | "none";

/** Frees a thread that is stuck: ends its turn and connects it anew. Fails with the reason. */
export async function kickThread(botId: string, threadId: string): Promise<KickLevel> {
  const path = `/api/bots/${encodeURIComponent(botId)}/kick`;
  const { level = "reconnect" } = await fetchLocalApi<{ level?: KickLevel }>(path, {
    method: "POST",
    json: { threadId },
  });
  return level;
}
