import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";

/**
 * Changes a part of a bot's soul, and other fields with it. Reads the soul afresh just before the change, so that edits
 * made elsewhere survive. If it cannot be read, nothing is written. Returns the saved bot, or undefined if there was
 * nothing to change.
 */
export async function editSoul(
  botId: string,
  change: (soul: string) => string,
  fields: Partial<Pick<Bot, "name" | "color">> = {},
): Promise<Bot | undefined> {
  const path = `/api/bots/${encodeURIComponent(botId)}`;
  const { soul: before } = await fetchLocalApi<{ soul: string }>(`${path}/soul`);
  const soul = change(before);
  const json = { ...fields, ...(soul !== before && { soul }) };
  if (Object.keys(json).length === 0) return undefined;
  const { bot } = await fetchLocalApi<{ bot: Bot }>(path, { method: "PATCH", json });
  return bot;
}
