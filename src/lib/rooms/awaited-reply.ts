import type { ChatMessage } from "@/lib/records/message";

/** The id of the bot whose tool call is running, for rooms that are working but do not report which bot is busy. */
export function runningToolBotId(
  working: boolean,
  busyBotId: string | null | undefined,
  lastMessage: ChatMessage | undefined,
): string | undefined {
  if (!working || busyBotId || lastMessage?.kind !== "activity") return undefined;
  return lastMessage.tool.ok === undefined ? lastMessage.from?.botId : undefined;
}

/**
 * Whether a room still waits for a text reply. If `botId` is given, that bot must write it; otherwise the reply must
 * end the turn.
 */
export function awaitingBotReply(expected: boolean, lastMessage: ChatMessage | undefined, botId?: string): boolean {
  if (!expected) return false;
  if (lastMessage?.kind !== "text" || lastMessage.role !== "bot") return true;
  return botId ? lastMessage.from?.botId !== botId : !lastMessage.turnTerminal;
}
