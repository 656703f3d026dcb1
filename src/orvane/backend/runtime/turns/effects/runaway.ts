import type { KnownMessage } from "../../threads/known-message";
import { visibleText } from "../../threads/pending-messages";

/** This many consecutive assistant messages without a tool call or user input count as a loop. */
const RUNAWAY_TEXT_RUN = 6;

/** A user-facing reason if the bot appears to be looping, otherwise undefined. */
export function runawayReason(messages: readonly KnownMessage[]): string | undefined {
  const [secondLast, last] = messages
    .filter((message) => isCompletedReply(message) && visibleText(message) !== "")
    .slice(-2);
  if (secondLast?.info.summary && last?.info.summary) {
    const start = messages.indexOf(secondLast);
    const end = messages.indexOf(last);
    // The user may have compacted the thread twice before sending the current message.
    const isByUser = !hasUserText(messages.slice(start, end)) && hasUserText(messages.slice(end));
    if (!isByUser) return "the last two replies were compaction summaries";
  }

  const lastUserIndex = messages.findLastIndex(({ info }) => info.role === "user");
  const replies = messages.slice(lastUserIndex + 1).filter(isCompletedReply);
  // The bot may answer several messages of the user one by one. Only replies to the same message count as a loop.
  const repeated = replies.filter(({ info }) => info.promptID === replies.at(-1)?.info.promptID);
  if (repeated.length < RUNAWAY_TEXT_RUN || replies.some(hasToolCall)) return undefined;
  return `${repeated.length} assistant messages in a row with no tool call and no user input`;
}

function hasUserText(messages: readonly KnownMessage[]): boolean {
  return messages.some((message) => message.info.role === "user" && visibleText(message) !== "");
}

function isCompletedReply({ info }: KnownMessage): boolean {
  return info.role === "assistant" && info.time.completed !== undefined;
}

function hasToolCall({ parts }: KnownMessage): boolean {
  return [...parts.values()].some(({ type }) => type === "tool");
}
