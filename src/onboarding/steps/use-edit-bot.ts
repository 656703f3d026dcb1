import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import { editSoul } from "@/lib/soul/edit-soul";
import { useStore } from "@/store";

type Fields = Partial<Pick<Bot, "name" | "color">>;

/** Returns a function that saves some of a bot's fields and a change to its soul. It does nothing without a change. */
export function useEditBot(): (botId: string, fields: Fields, changeSoul?: (soul: string) => string) => Promise<void> {
  const store = useStore();
  return async (botId, fields, changeSoul) => {
    if (!changeSoul && Object.keys(fields).length === 0) return;
    await store.flushBotPatches(botId); // saves instructions that were just typed in the bot settings
    const bot = changeSoul ? await editSoul(botId, changeSoul, fields) : await patchBot(botId, fields);
    store.dispatch({ type: "botPatched", bot });
  };
}

async function patchBot(botId: string, json: Fields): Promise<Bot> {
  const path = `/api/bots/${encodeURIComponent(botId)}`;
  const { bot } = await fetchLocalApi<{ bot: Bot }>(path, { method: "PATCH", json });
  return bot;
}
