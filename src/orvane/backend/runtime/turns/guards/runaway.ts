import type { KnownMessage } from "../../threads/conversation";
import { personalText } from "../../threads/sent-messages";

/** So many answers in a row, without doing anything and without being asked anything, are a loop. */
const ANSWERS_IN_A_ROW = 6;

/** Why a bot seems to go round in circles, for the person; nothing when it does not. */
export function runawayReason(messages: readonly KnownMessage[]): string | undefined {
  const [secondLast, last] = messages.filter((message) => isAnswer(message) && personalText(message) !== "").slice(-2);
  if (secondLast?.info.summary && last?.info.summary) return "the last two replies were compaction summaries";

  const asked = messages.findLastIndex(({ info }) => info.role === "user");
  const answers = messages.slice(asked + 1).filter(isAnswer);
  if (answers.length < ANSWERS_IN_A_ROW || answers.some(hasWorked)) return undefined;
  return `${answers.length} assistant messages in a row with no tool call and no user input`;
}

function isAnswer({ info }: KnownMessage): boolean {
  return info.role === "assistant" && info.time.completed !== undefined;
}

function hasWorked({ parts }: KnownMessage): boolean {
  return [...parts.values()].some(({ type }) => type === "tool");
}
