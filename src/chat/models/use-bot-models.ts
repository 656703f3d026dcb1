import { useCallback, useEffect } from "react";
import { LatestValue, useLatestValue } from "@/lib/loading/latest-value";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { BotModels } from "@/lib/records/engine-instance";

const TIMEOUT_MS = 30_000;

/** The models of each bot, by bot id. All pickers share this cache until the page reloads. */
const BOT_MODELS_CACHE = new Map<string, LatestValue<BotModels>>();

/**
 * A bot's models; null until they have loaded once. They reload when the bot or thread changes. After a failure the
 * picker keeps the last list, or shows the engine's own.
 */
export function useBotModels(botId: string, threadId: string | undefined) {
  const models = BOT_MODELS_CACHE.get(botId) ?? new LatestValue<BotModels>();
  BOT_MODELS_CACHE.set(botId, models);
  const reload = useCallback(() => {
    const query = threadId ? `?threadId=${encodeURIComponent(threadId)}` : "";
    const path = `/api/bots/${encodeURIComponent(botId)}/models${query}`;
    void models.load(() => fetchLocalApi<BotModels>(path, { timeoutMs: TIMEOUT_MS }));
  }, [models, botId, threadId]);
  useEffect(reload, [reload]);
  return { data: useLatestValue(models).value ?? null, reload } as const;
}
