import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";

/**
 * Changes a part of a bot's soul, and optionally other fields. It loads the soul just before the change, so that edits
 * made elsewhere survive. If that fails or the soul changes meanwhile, nothing is written. Returns the saved bot.
 */
export async function editSoul(
  botId: string,
  change: (soul: string) => string,
  fields: Partial<Pick<Bot, "name" | "color">> = {},
): Promise<Bot> {
  const path = `/api/bots/${encodeURIComponent(botId)}`;
  const { soul } = await fetchLocalApi<{ soul: string }>(`${path}/soul`);
  const json = { ...fields, soul: change(soul), soulBefore: soul };
  const { bot } = await fetchLocalApi<{ bot: Bot }>(path, { method: "PATCH", json });
  return bot;
}
