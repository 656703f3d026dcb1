import { createContext, use } from "react";
import type { MentionPeer } from "@/lib/references/mentions";
import { useAppStore } from "@/store";

/** What the rows of a thread need to know of it. It stays the same while the bot works, so that no row is drawn again. */
export interface ChatThread {
  readonly botId: string;
  readonly threadId: string;
  readonly botName: string;
  readonly draftId: string;
  /** The bots that a text can mention. */
  readonly peers: readonly MentionPeer[];
  readonly showsToolCalls: boolean;
  readonly isPhone: boolean;
  /** Has a question written anew in its place; nothing ends that. */
  readonly startEdit: (messageId?: string) => void;
}

export const ChatThreadContext = createContext<ChatThread | undefined>(undefined);

export function useChatThread(): ChatThread {
  const thread = use(ChatThreadContext);
  if (!thread) throw new Error("useChatThread outside a thread");
  return thread;
}

/** Whether the bot rests: only then is a question written anew, or another version of it read. */
export function useIsIdle(): boolean {
  const { botId, threadId } = useChatThread();
  return useAppStore(({ bots }) => {
    const bot = bots.find(({ id }) => id === botId);
    return !(bot?.tasks.find((task) => task.threadId === threadId) ?? bot)?.busy;
  });
}
