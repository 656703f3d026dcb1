import { isApprovalMessage } from "@/lib/approvals/approval-request";
import type { OptionsMessage } from "@/lib/records/message";
import { useAppStore } from "@/store";
import { ApprovalCard } from "./approvals/decided-approval-card";
import { OptionsCard } from "./questions/options-card";
import { QuestionRequestCard } from "./questions/question-request-card";

export interface RequestCardProps {
  readonly message: OptionsMessage;
  readonly botId: string;
  readonly threadId: string;
  /** Set when the card is in a group chat. */
  readonly groupId?: string;
}

/** Renders the matching card for an `options` message: an approval, a question form or a single question. */
export function RequestCard({ message, botId, threadId, groupId }: RequestCardProps) {
  const requester = useAppStore(({ bots }) => bots.find(({ id }) => id === botId)?.name);
  if (isApprovalMessage(message)) return <ApprovalCard message={message} requester={requester} />;
  const { card } = message;
  if (card.requestId && card.questionRequest) {
    const { questions } = card.questionRequest;
    return <QuestionRequestCard card={card} questions={questions} threadId={threadId} requester={requester} />;
  }
  return <OptionsCard message={message} botId={botId} threadId={threadId} groupId={groupId} />;
}
