import { teamChangeOf } from "@/lib/approvals/approval-request";
import { approvalLabel, approvalQuestion } from "@/lib/approvals/approval-texts";
import { translate } from "@/lib/language/translate";
import type { ApprovalCard } from "@/lib/records/card";
import { Plate, ToolIcon } from "@/ui";
import { approvalTitle, requestedToolName } from "./approval-title";

export interface ApprovalHeadingProps {
  readonly card: ApprovalCard;
  /** The number of the thread's pending requests, including this one. */
  readonly count: number;
  readonly requester?: string;
}

export function ApprovalHeading({ card, count, requester }: ApprovalHeadingProps) {
  const question = approvalQuestion(card);
  const title = teamChangeOf(card) || !requester ? approvalLabel(card) : approvalTitle(card, requester);
  const tool = requestedToolName(card);
  return (
    <div className="flex items-start gap-3">
      <Plate tone="warning" size="large">
        <ToolIcon name={card.tool} />
      </Plate>
      <div className="min-w-0 flex-1">
        <p className="wrap-anywhere font-medium">{question ?? title}</p>
        <p className="wrap-anywhere text-ink-secondary text-sm">
          {question && requester && `${translate("approval.card.isAsking", { name: requester })} · `}
          {translate("approval.pending")}
          {tool && (
            <>
              {" · "}
              <span className="fact">{tool}</span>
            </>
          )}
        </p>
      </div>
      {count > 1 && (
        <span className="text-ink-secondary text-sm">{translate("approval.position", { index: 1, count })}</span>
      )}
    </div>
  );
}
