import { createContext, use } from "react";
import type { MentionPeer } from "@/lib/references/mentions";
import { useAppStore } from "@/store";

/** The context that a thread's rows share. It must not change during a turn, or every row would re-render. */
export interface ChatThread {
  readonly botId: string;
  readonly threadId: string;
  readonly botName: string;
  readonly draftId: string;
  /** The bots that a message can mention. */
  readonly peers: readonly MentionPeer[];
  readonly showsToolCalls: boolean;
  readonly isSimple: boolean;
  readonly isPhone: boolean;
  /**
   * Set in a group chat, where each row is shown in the context of the bot that wrote it (see `MessageSenderScope`).
   */
  readonly group?: { readonly id: string; readonly threadId: string };
  /** Opens the inline editor on a user message. Call it without an id to close the editor. */
  readonly startEdit: (messageId?: string) => void;
}

export const ChatThreadContext = createContext<ChatThread | undefined>(undefined);

export function useChatThread(): ChatThread {
  const thread = use(ChatThreadContext);
  if (!thread) throw new Error("useChatThread outside a thread");
  return thread;
}

/** Whether the bot is not working in the thread. It may be waiting for the user's answer. */
export function useIsIdle(): boolean {
  const { botId, threadId, group } = useChatThread();
  return useAppStore(({ bots, groups }) => {
    if (group) return groups.find(({ id }) => id === group.id)?.working !== true;
    const bot = bots.find(({ id }) => id === botId);
    return !(bot?.tasks.find((task) => task.threadId === threadId) ?? bot)?.busy;
  });
}

/**
 * Whether the thread's last turn is over. Only then can the user edit or repeat a message. A bot that waits for an
 * answer has not ended its turn.
 */
export function useIsTurnOver(): boolean {
  const { botId, threadId } = useChatThread();
  return useAppStore(({ bots }) => {
    const bot = bots.find(({ id }) => id === botId);
    return (bot?.tasks.find((task) => task.threadId === threadId) ?? bot)?.activity === "idle";
  });
}
