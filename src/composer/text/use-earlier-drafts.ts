import { useLayoutEffect } from "react";
import { botDraftId } from "@/lib/drafts/draft";
import { subscribeDraft } from "@/lib/drafts/drafts";
import { moveDraft } from "@/lib/drafts/move-draft";
import { useAppStore } from "@/store";
import type { Reader } from "../conversation";

/**
 * What was written to a bot before it had a thread, or kept for the bot alone, belongs to the thread that opens first.
 * What was written for a new thread waits until that is there.
 */
export function useEarlierDrafts(reader: Reader, draftId: string): void {
  const botId = reader.kind === "bot" && reader.bot.threadId ? reader.bot.id : undefined;
  const isWaiting = useAppStore(({ bots }) => bots.some((bot) => bot.id === botId && bot.beforeNewThread));
  useLayoutEffect(() => {
    if (botId === undefined || isWaiting) return undefined;
    moveDraft(`bot:${botId}`, draftId);
    const threadless = botDraftId(botId, "");
    const move = () => moveDraft(threadless, draftId);
    move();
    return subscribeDraft(threadless, move);
  }, [botId, draftId, isWaiting]);
}
