import { useLayoutEffect } from "react";
import { botDraftId } from "@/lib/drafts/draft";
import { subscribeDraft } from "@/lib/drafts/drafts";
import { moveDraft } from "@/lib/drafts/move-draft";
import { useAppStore } from "@/store";
import type { Recipient } from "../conversation";

/**
 * Moves a draft written before the bot had a thread, or stored per bot, into the first thread that opens. While a new
 * thread is being created, the move waits for it.
 */
export function useDraftMigration(recipient: Recipient, draftId: string): void {
  const botId = recipient.kind === "bot" && recipient.bot.threadId ? recipient.bot.id : undefined;
  const isWaiting = useAppStore(({ bots }) => bots.some((bot) => bot.id === botId && bot.beforeNewThread));
  useLayoutEffect(() => {
    if (botId === undefined || isWaiting) return undefined;
    moveDraft(`bot:${botId}`, draftId);
    const threadless = botDraftId(botId, "");
    const moveThreadlessDraft = () => moveDraft(threadless, draftId);
    moveThreadlessDraft();
    // Do not move text that is typed in another window, which may be creating a thread for it.
    return subscribeDraft(threadless, (isElsewhere) => isElsewhere || moveThreadlessDraft());
  }, [botId, draftId, isWaiting]);
}
