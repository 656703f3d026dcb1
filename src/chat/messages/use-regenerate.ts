import { activeBranch } from "@/lib/threads/active-branch";
import { useStore } from "@/store";
import { useChatThread, useIsIdle } from "../chat-thread";
import { lastQuestion } from "../last-messages";

/** Asks the last question again; nothing while the bot works, or when nothing has been asked. */
export function useRegenerate(): (() => void) | undefined {
  const { botId, editMessage } = useChatThread();
  const isIdle = useIsIdle();
  const store = useStore();
  const question = () => {
    const bot = store.state().bots.find(({ id }) => id === botId);
    return bot && lastQuestion(activeBranch(bot));
  };
  if (!isIdle || !question()) return undefined;
  return () => {
    const asked = question();
    if (asked) editMessage(asked.id, asked.text);
  };
}
