import { useCallback } from "react";
import { useStore } from "@/store";

export interface BotThread {
  readonly botId: string;
  readonly threadId: string;
}

/** Returns a function that opens a bot's thread. */
export function useOpenThread(): (thread: BotThread) => void {
  const store = useStore();
  return useCallback(
    ({ botId, threadId }) => {
      const isShown = store.state().bots.some((bot) => bot.id === botId && bot.threadId === threadId);
      store.dispatch(isShown ? { type: "select", id: botId } : { type: "switchTask", botId, threadId });
    },
    [store],
  );
}
