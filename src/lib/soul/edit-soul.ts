import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";

/**
 * Changes a part of a bot's soul. Reads the soul afresh just before the change, so that edits made elsewhere survive. If
 * it cannot be read, nothing is written. Returns the saved bot.
 */
export async function editSoul(botId: string, change: (soul: string) => string): Promise<Bot> {
  const path = `/api/bots/${encodeURIComponent(botId)}`;
  const { soul } = await fetchLocalApi<{ soul: string }>(`${path}/soul`);
  const { bot } = await fetchLocalApi<{ bot: Bot }>(path, { method: "PATCH", json: { soul: change(soul) } });
  return bot;
}
