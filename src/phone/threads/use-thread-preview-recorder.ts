import { useEffect } from "react";
import { isOwnUserMessage, textWithPeerName } from "@/lib/conversation/peer-message";
import { recordThreadPreview } from "@/lib/phone/thread-previews";
import { shownMessages } from "@/lib/threads/shown-messages";
import { useAppStore } from "@/store";

/** Keeps the last message of the bot's current thread for the thread list, once it is complete. */
export function useThreadPreviewRecorder(botId: string | undefined): void {
  const { threadId, updatedAt, message } = useAppStore(({ bots }) => {
    const bot = bots.find(({ id }) => id === botId);
    const last = bot && shownMessages(bot).at(-1);
    const isComplete = last?.role === "user" || !bot?.busy;
    return {
      threadId: bot?.threadId ?? "",
      updatedAt: bot?.tasks.find((task) => task.threadId === bot.threadId)?.updatedAt ?? 0,
      message: isComplete && last?.kind === "text" ? last : undefined,
    };
  });
  useEffect(() => {
    if (!message) return;
    const role = isOwnUserMessage(message) ? "user" : "bot";
    recordThreadPreview(threadId, { text: textWithPeerName(message), role, at: Math.max(message.at, updatedAt) });
  }, [threadId, updatedAt, message]);
}
