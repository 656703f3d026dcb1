import type { Bot } from "@/lib/records/bot";
import { editSoul } from "@/lib/soul/edit-soul";
import { useStore } from "@/store";

/** Returns a function that changes a part of the bot's soul, and other fields with it, here and in the backend. */
export function useEditBot(): (...change: Parameters<typeof editSoul>) => Promise<void> {
  const store = useStore();
  return async (botId, change, fields) => {
    await store.flushBotPatches(botId); // instructions that were just typed in the bot settings
    const saved: Bot | undefined = await editSoul(botId, change, fields);
    if (saved) store.dispatch({ type: "botPatched", bot: saved });
  };
}
