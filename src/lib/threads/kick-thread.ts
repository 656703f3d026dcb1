import { fetchLocalApi } from "@/lib/local-api/local-api";

/** The result of a kick: the thread was reconnected, its computer is restarting, or there was nothing to do. */
export type KickLevel = "reconnect" | "restart" | "none";

/** Interrupts a stuck thread and reconnects it to its computer. Throws an `ApiError` with the reason on failure. */
export async function kickThread(botId: string, threadId: string): Promise<KickLevel> {
  const path = `/api/bots/${encodeURIComponent(botId)}/kick`;
  const { level = "reconnect" } = await fetchLocalApi<{ level?: KickLevel }>(path, {
    method: "POST",
    json: { threadId },
  });
  return level;
}
