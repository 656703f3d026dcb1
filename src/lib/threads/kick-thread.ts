import { fetchLocalApi } from "@/lib/local-api/local-api";

/** What a kick came to: the thread was reconnected, its computer starts anew, or there was nothing to kick. */
export type KickLevel = "reconnect" | "restart" | "none";

/** Stops what a stuck thread is at and reconnects it to its computer. Fails with the reason. */
export async function kickThread(botId: string, threadId: string): Promise<KickLevel> {
  const path = `/api/bots/${encodeURIComponent(botId)}/kick`;
  const { level = "reconnect" } = await fetchLocalApi<{ level?: KickLevel }>(path, {
    method: "POST",
    json: { threadId },
  });
  return level;
}
