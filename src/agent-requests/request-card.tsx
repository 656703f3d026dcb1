import { isApprovalMessage } from "@/lib/approvals/approval-request";
import type { OptionsMessage } from "@/lib/records/message";
import { useAppStore } from "@/store";
import { ApprovalCard } from "./approvals/approval-card";
import { OptionsCard } from "./questions/options-card";
import { QuestionRequestCard } from "./questions/question-request-card";

export interface RequestCardProps {
  readonly message: OptionsMessage;
  /** The bot that asks. */
  readonly botId: string;
  readonly threadId: string;
  /** For a card in a group. */
  readonly groupId?: string;
}

/** The card of a row in which a bot wants something of the person. */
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
