import { isOwnUserMessage } from "@/lib/conversation/peer-message";
import { isStopRequest } from "@/lib/conversation/stop-phrase";
import { emptyComposerField } from "@/lib/drafts/focus-composer";
import { hasPhoneKeyboard } from "@/lib/keyboard/send-key";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { activeBranch } from "@/lib/threads/active-branch";
import { useAppStore, useDispatch, useStore } from "@/store";
import { useChatThread } from "../chat-thread";
import { lastUserMessage } from "../last-messages";

/**
 * Returns a function that resends the last user message, and the undelivered ones that the user sent together with it.
 * Returns undefined in a group chat, and if there is no such message. Pass true for `canRegenerate` only for the
 * thread's last message, once the turn is over.
 */
export function useRegenerate(canRegenerate: boolean): (() => void) | undefined {
  const { botId, threadId, startEdit, group } = useChatThread();
  const dispatch = useDispatch();
  const store = useStore();
  // Render again when older messages have loaded, because the prompt may be one of them.
  useAppStore(({ bots }) => canRegenerate && bots.find(({ id }) => id === botId)?.messages?.[0]?.id);
  const findPrompts = () => {
    const bot = store.state().bots.find(({ id }) => id === botId);
    return promptsToResend(bot ? activeBranch(bot) : []);
  };
  if (group || !canRegenerate || findPrompts().length === 0) return undefined;
  return () => {
    const [first, ...others] = findPrompts();
    if (!first) return;
    startEdit();
    // Editing the first message removes all later ones from the branch, so the others are sent as new messages.
    const resendOthers = () => {
      for (const { text, replyToId } of others) dispatch({ type: "send", botId, threadId, text, replyToId });
    };
    dispatch({ type: "editMessage", botId, threadId, messageId: first.id, text: first.text, onSent: resendOthers });
    // Focus the message box, as after sending any other message, because the pressed button disappears.
    if (!hasPhoneKeyboard()) emptyComposerField()?.focus();
  };
}

/**
 * Returns the last user message, preceded by the earlier ones that the agent has not received. An undelivered message
 * whose error was shown before the last message was sent is left out, because the user may have replaced it.
 */
export function promptsToResend(branch: readonly ChatMessage[]): readonly TextMessage[] {
  const rows = branch.filter((row) => row.kind !== "text" || !isStopRequest(row.text));
  const last = lastUserMessage(rows);
  if (!last) return [];
  const undelivered = rows.slice(rows.findLastIndex(({ turnId }) => turnId !== undefined) + 1, rows.indexOf(last));
  const failedLater = undelivered.filter(
    (row, index): row is TextMessage =>
      row.kind === "text" && isOwnUserMessage(row) && (undelivered[index + 1]?.at ?? 0) > last.at,
  );
  return [...failedLater, last];
}
