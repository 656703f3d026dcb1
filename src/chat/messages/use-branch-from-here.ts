import { botDraftId } from "@/lib/drafts/draft";
import { appendToDraft } from "@/lib/drafts/drafts";
import { focusComposerEnd } from "@/lib/drafts/focus-composer";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { showError, showNotice } from "@/lib/notices/notices";
import type { Bot } from "@/lib/records/bot";
import { activeBranch } from "@/lib/threads/active-branch";
import { rememberOpenView, useStore } from "@/store";
import { useChatThread } from "../chat-thread";
import { branchPrompt } from "./branch-prompt";

const TITLE = "Branch from here";

/** Returns a function that opens a new thread whose draft quotes the conversation up to the message. */
export function useBranchFromHere(messageId: string): () => Promise<void> {
  const { botId } = useChatThread();
  const store = useStore();
  const { run } = useAction({ key: `branch ${messageId}`, title: TITLE });
  async function createBranch(attemptId: string) {
    const shown = store.state().bots.find(({ id }) => id === botId);
    if (!shown) return;
    const prompt = branchPrompt(activeBranch(shown), messageId);
    const isStillHere = rememberOpenView(store);
    const path = `/api/bots/${encodeURIComponent(botId)}/tasks`;
    const { bot } = await fetchLocalApi<{ bot?: Bot }>(path, { method: "POST", json: {}, attemptId });
    if (!bot) return;
    const { threadId } = bot;
    appendToDraft(botDraftId(botId, threadId), prompt);
    if (isStillHere()) {
      store.dispatch({ type: "taskSwitched", bot });
      focusComposerEnd();
      return;
    }
    const open = { label: "Open", run: () => store.selectThread({ botId, threadId }) };
    showNotice({ title: TITLE, text: "The new thread is ready.", action: open });
  }
  return () =>
    run((attemptId) =>
      createBranch(attemptId).catch((error) => {
        showError(error, { title: TITLE }); // the message's buttons have no room for an error
        throw error;
      }),
    );
}
