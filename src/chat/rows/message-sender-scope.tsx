import { type ReactNode, useMemo } from "react";
import type { ChatMessage, MessageSender } from "@/lib/records/message";
import { isSameDay } from "@/lib/time/date-format";
import { BotAvatar } from "@/mascot";
import { useStore } from "@/store";
import { type ChatThread, ChatThreadContext, useChatThread } from "../chat-thread";

export interface MessageSenderScopeProps {
  readonly message: ChatMessage;
  /** The last message of the previous row. */
  readonly previous: ChatMessage | undefined;
  readonly children: ReactNode;
}

/**
 * Shows a row of a group chat in the context of the bot that wrote it, because its files and requests belong to that
 * bot's own session. The first row of each speaker gets the bot's name.
 */
export function MessageSenderScope({ message, previous, children }: MessageSenderScopeProps) {
  const thread = useChatThread();
  const { botId, name, threadId } = message.from ?? {};
  const own = useMemo(
    (): ChatThread =>
      botId && name !== undefined ? { ...thread, botId, botName: name, threadId: threadId ?? thread.threadId } : thread,
    [thread, botId, name, threadId],
  );
  const isNewSpeaker =
    !previous ||
    previous.role !== message.role ||
    previous.from?.botId !== botId ||
    isPeerExchange(previous) ||
    !isSameDay(previous.at, message.at);
  const isLabelled = message.role === "bot" && isNewSpeaker && !isPeerExchange(message);
  return (
    <ChatThreadContext value={own}>
      {isLabelled && message.from && <GroupSenderLabel sender={message.from} />}
      {children}
    </ChatThreadContext>
  );
}

function GroupSenderLabel({ sender }: { readonly sender: MessageSender }) {
  const { state } = useStore();
  const member = state().bots.find(({ id }) => id === sender.botId);
  const bot = member ?? sender;
  return (
    <p className="-mb-2 flex w-full items-center gap-1.5 pt-1 font-medium text-ink-secondary text-sm">
      <BotAvatar bot={bot} size={16} state={member?.mascotExpression ?? "happy"} animated={false} label="" />
      {bot.name}
    </p>
  );
}

function isPeerExchange(message: ChatMessage): boolean {
  return message.kind === "activity" && message.comm !== undefined;
}
