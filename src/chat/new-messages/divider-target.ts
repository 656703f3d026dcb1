import { isOwnUserMessage } from "@/lib/conversation/peer-message";
import type { ChatMessage } from "@/lib/records/message";
import type { LastSeenMark } from "./last-seen";

/**
 * The id of the first message that was unread when the thread was opened, if any. The user's own last message and
 * everything before it count as read. A routine's prompt looks like a message of the user, but does not count as one.
 */
export function dividerTarget(
  transcript: readonly ChatMessage[],
  mark: LastSeenMark | undefined,
  openedAt: number,
  routinePrompts: readonly string[] = [],
): string | undefined {
  if (!mark) return undefined;
  const marked = transcript.findLastIndex(({ id }) => id === mark.id);
  const seen = marked < 0 ? transcript.findLastIndex(({ at }) => at <= mark.at) : marked;
  const isRoutinePrompt = (message: ChatMessage) =>
    message.kind === "text" && routinePrompts.includes(message.text.trim());
  const own = transcript.findLastIndex((message) => isOwnUserMessage(message) && !isRoutinePrompt(message));
  const next = transcript[Math.max(seen, own) + 1];
  return next && next.at <= openedAt ? next.id : undefined;
}
