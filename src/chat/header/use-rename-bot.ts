import { isRemoteClient } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import { useDispatch } from "@/store";

/** Returns a function that renames the bot. A remote client has to use the profile route. */
export function useRenameBot(botId: string): (name: string) => void {
  const dispatch = useDispatch();
  return (name) => {
    if (!isRemoteClient()) {
      dispatch({ type: "updateBot", botId, patch: { name } });
      return;
    }
    fetchLocalApi<{ bot: Bot }>(`/api/bots/${encodeURIComponent(botId)}/profile`, { method: "PATCH", json: { name } })
      .then(({ bot }) => dispatch({ type: "botPatched", bot }))
      .catch((error: Error) => dispatch({ type: "error", message: error.message }));
  };
}
