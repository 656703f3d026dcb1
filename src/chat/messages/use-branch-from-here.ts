import { reasonOf } from "@shared/errors/reason";
import { botDraftId } from "@/lib/drafts/draft";
import { appendToDraft } from "@/lib/drafts/drafts";
import { focusComposerEnd } from "@/lib/drafts/focus-composer";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import { activeBranch } from "@/lib/threads/active-branch";
import { useStore } from "@/store";
import { useChatThread } from "../chat-thread";
import { branchPrompt } from "./branch-prompt";

/** Returns a function that opens a new thread whose draft quotes the conversation up to the message. */
export function useBranchFromHere(messageId: string): () => Promise<void> {
  const { botId } = useChatThread();
  const { state, dispatch } = useStore();
  const { run } = useAction();
  async function branch() {
    const shown = state().bots.find(({ id }) => id === botId);
    if (!shown) return;
    const prompt = branchPrompt(activeBranch(shown), messageId);
    try {
      const { bot } = await fetchLocalApi<{ bot?: Bot }>(`/api/bots/${encodeURIComponent(botId)}/tasks`, {
        method: "POST",
        json: {},
      });
      if (!bot) return;
      appendToDraft(botDraftId(bot.id, bot.threadId), prompt);
      dispatch({ type: "taskSwitched", bot });
      focusComposerEnd();
    } catch (error) {
      dispatch({ type: "error", message: reasonOf(error) });
    }
  }
  return () => run(branch);
}
