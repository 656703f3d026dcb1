import type { ChatMessage } from "@/lib/records/message";

/** The id of the bot that is running a tool, for a working room that does not report its busy member. */
export function runningToolBotId(
  working: boolean,
  busyBotId: string | null | undefined,
  lastMessage: ChatMessage | undefined,
): string | undefined {
  if (!working || busyBotId || lastMessage?.kind !== "activity") return undefined;
  return lastMessage.tool.ok === undefined ? lastMessage.from?.botId : undefined;
}

/** Whether a room is still waiting for a text reply: from `botId` if given, otherwise one that ends the turn. */
export function awaitingBotReply(expected: boolean, lastMessage: ChatMessage | undefined, botId?: string): boolean {
  if (!expected) return false;
  if (lastMessage?.kind !== "text" || lastMessage.role !== "bot") return true;
  return botId ? lastMessage.from?.botId !== botId : !lastMessage.turnTerminal;
}
