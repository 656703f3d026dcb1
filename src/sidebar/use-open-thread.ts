import { useCallback } from "react";
import { ownsThread, useStore } from "@/store";

export interface BotThread {
  readonly botId: string;
  readonly threadId: string;
}

/** Returns a function that opens a thread of a bot, or of a group chat that the bot is in. */
export function useOpenThread(): (thread: BotThread) => void {
  const store = useStore();
  return useCallback(
    ({ botId, threadId }) => {
      if (store.state().groups.some((group) => ownsThread(group, threadId))) {
        store.selectThread({ botId, threadId });
        return;
      }
      const isShown = store.state().bots.some((bot) => bot.id === botId && bot.threadId === threadId);
      store.dispatch(isShown ? { type: "select", id: botId } : { type: "switchTask", botId, threadId });
    },
    [store],
  );
}
