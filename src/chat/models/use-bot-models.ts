import { useCallback, useEffect, useSyncExternalStore } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { BotModels } from "@/lib/records/instance";

const TIMEOUT_MS = 30_000;

/** The response to the latest answered request, by bot id. All pickers share it for the life of the page. */
const BOT_MODELS_CACHE = new Map<string, { readonly request: number; readonly models: BotModels }>();
const listeners = new Set<() => void>();
let requestCount = 0;

/** A bot's models; null until they have loaded once. They reload when the bot or thread changes. */
export function useBotModels(botId: string, threadId: string | undefined) {
  const data = useSyncExternalStore(subscribe, () => BOT_MODELS_CACHE.get(botId)?.models ?? null);
  const reload = useCallback(() => void load(botId, threadId), [botId, threadId]);
  useEffect(reload, [reload]);
  return { data, reload } as const;
}

async function load(botId: string, threadId: string | undefined): Promise<void> {
  const request = ++requestCount;
  const query = threadId ? `?threadId=${encodeURIComponent(threadId)}` : "";
  const path = `/api/bots/${encodeURIComponent(botId)}/models${query}`;
  // After a failure the picker keeps the cached list, or shows the engine's own.
  const models = await fetchLocalApi<BotModels>(path, { timeoutMs: TIMEOUT_MS }).catch(() => undefined);
  if (!models || request < (BOT_MODELS_CACHE.get(botId)?.request ?? 0)) return;
  BOT_MODELS_CACHE.set(botId, { request, models });
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
