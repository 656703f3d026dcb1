import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";

/**
 * Changes a part of a bot's soul, and optionally other fields. Returns the saved bot. The soul is loaded just before
 * the change, so that edits made elsewhere are kept. Rejects without saving anything if the soul cannot be loaded or
 * changes in the meantime.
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
