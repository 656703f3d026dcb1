import { useLayoutEffect } from "react";
import { botDraftId } from "@/lib/drafts/draft";
import { moveDraft, subscribeDraft } from "@/lib/drafts/drafts";
import type { Reader } from "../conversation";

/** What was written to a bot before it had a thread, or kept for the bot alone, belongs to the thread that opens first. */
export function useEarlierDrafts(reader: Reader, draftId: string): void {
  const botId = reader.kind === "bot" && reader.bot.threadId ? reader.bot.id : undefined;
  useLayoutEffect(() => {
    if (botId === undefined) return undefined;
    moveDraft(`bot:${botId}`, draftId);
    const threadless = botDraftId(botId, "");
    const move = () => moveDraft(threadless, draftId);
    move();
    return subscribeDraft(threadless, move);
  }, [botId, draftId]);
}
