import { isStopRequest } from "@/lib/conversation/stop-phrase";
import { activeBranch } from "@/lib/threads/active-branch";
import { useDispatch, useStore } from "@/store";
import { useChatThread, useIsIdle } from "../chat-thread";
import { lastUserMessage } from "../last-messages";

/**
 * Returns a function that resends the last user message. Undefined in a group chat, while a turn is running, and if
 * there is no such message.
 */
export function useRegenerate(): (() => void) | undefined {
  const { botId, threadId, startEdit, group } = useChatThread();
  const dispatch = useDispatch();
  const isIdle = useIsIdle();
  const store = useStore();
  const findLastPrompt = () => {
    const bot = store.state().bots.find(({ id }) => id === botId);
    return bot && lastUserMessage(activeBranch(bot).filter((row) => row.kind !== "text" || !isStopRequest(row.text)));
  };
  if (group || !isIdle || !findLastPrompt()) return undefined;
  return () => {
    const userMessage = findLastPrompt();
    if (!userMessage) return;
    startEdit();
    dispatch({ type: "editMessage", botId, threadId, messageId: userMessage.id, text: userMessage.text });
  };
}
