import type { ChatMessage } from "@/lib/records/message";

/** The bot whose tool runs in a room that works without naming a busy member. */
export function runningToolBotId(
  working: boolean,
  busyBotId: string | null | undefined,
  lastMessage: ChatMessage | undefined,
): string | undefined {
  if (!working || busyBotId || lastMessage?.kind !== "activity") return undefined;
  return lastMessage.tool.ok === undefined ? lastMessage.from?.botId : undefined;
}

/** Whether the words that a room expects are still to come: from the given bot, or else from whoever ends the turn. */
export function awaitingBotReply(expected: boolean, lastMessage: ChatMessage | undefined, botId?: string): boolean {
  if (!expected) return false;
  if (lastMessage?.kind !== "text" || lastMessage.role !== "bot") return true;
  return botId ? lastMessage.from?.botId !== botId : !lastMessage.turnTerminal;
}
