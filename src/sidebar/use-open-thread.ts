import { useCallback } from "react";
import { useStore } from "@/store";
import { useSidebar } from "./sidebar-context";

export interface BotThread {
  readonly botId: string;
  readonly threadId: string;
}

/** Opens a thread of a bot; the phone turns to it. */
export function useOpenThread(): (thread: BotThread) => void {
  const store = useStore();
  const { showChat } = useSidebar();
  return useCallback(
    ({ botId, threadId }) => {
      const isShown = store.state().bots.some((bot) => bot.id === botId && bot.threadId === threadId);
      store.dispatch(isShown ? { type: "select", id: botId } : { type: "switchTask", botId, threadId });
      showChat();
    },
    [store, showChat],
  );
}
