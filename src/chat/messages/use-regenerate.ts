import { isStopRequest } from "@/lib/conversation/stop-phrase";
import { activeBranch } from "@/lib/threads/active-branch";
import { useDispatch, useStore } from "@/store";
import { useChatThread, useIsIdle } from "../chat-thread";
import { lastQuestion } from "../last-messages";

/** Asks the last question again; nothing while the bot works, or when nothing has been asked. */
export function useRegenerate(): (() => void) | undefined {
  const { botId, threadId, startEdit } = useChatThread();
  const dispatch = useDispatch();
  const isIdle = useIsIdle();
  const store = useStore();
  const question = () => {
    const bot = store.state().bots.find(({ id }) => id === botId);
    return bot && lastQuestion(activeBranch(bot).filter((row) => row.kind !== "text" || !isStopRequest(row.text)));
  };
  if (!isIdle || !question()) return undefined;
  return () => {
    const asked = question();
    if (!asked) return;
    startEdit();
    dispatch({ type: "editMessage", botId, threadId, messageId: asked.id, text: asked.text });
  };
}
