import { useCallback } from "react";
import type { Loading } from "@/lib/loading/use-loading";
import { type ApiResourceOptions, useApiResource } from "@/lib/local-api/use-api-resource";
import { useStore } from "@/store";

/** Returns the API path of a bot, or of the given route below it. `route` must already be URL-encoded. */
export function botPath(botId: string, route?: string): string {
  const base = `/api/bots/${encodeURIComponent(botId)}`;
  return route ? `${base}/${route}` : base;
}

/**
 * Loads data from a route below a bot's API path. Pending settings are saved first, so that the response reflects them.
 */
export function useBotResource<Data>(
  botId: string,
  route: string,
  options?: Omit<ApiResourceOptions, "prepare">,
): Loading<Data> {
  const { flushBotPatches } = useStore();
  const prepare = useCallback(() => flushBotPatches(botId), [flushBotPatches, botId]);
  return useApiResource(botPath(botId, route), { ...options, prepare });
}
