import { Check, X } from "lucide-react";
import { type ApprovalMessage, teamChangeOf } from "@/lib/approvals/approval-request";
import { withheldApprovalReason } from "@/lib/approvals/approval-texts";
import { Banner, Fold, Plate } from "@/ui";
import { accessibleNames } from "./accessible-names";
import { approvalStatus } from "./approval-status";
import { approvalTitle, requestedToolName } from "./approval-title";
import { RequestDetail } from "./request-detail";
import { SkillProposalReview } from "./skill-proposal-review";

export interface ApprovalCardProps {
  readonly message: ApprovalMessage;
  readonly requester?: string;
}

/**
 * The outcome of an approval request, as a step in the transcript. A pending request is shown only by
 * `PendingApprovalBanner`.
 */
export function ApprovalCard({ message: { card }, requester }: ApprovalCardProps) {
  const { state, text } = approvalStatus(card);
  if (state === "waiting") return null;
  const tool = requestedToolName(card);
  const note = withheldApprovalReason(card);
  // Only a team change needs its subject here: the step of a tool call already names its file or command.
  const subject = teamChangeOf(card) && !card.teamSetupRequest && card.subtitle.split("\n")[0];
  return (
    <Fold
      className="min-h-control gap-2.5"
      summary={
        <>
          <Plate tone={state === "refused" ? "danger" : undefined}>
            {state === "refused" ? <X className="size-3" /> : <Check className="size-3" />}
          </Plate>
          <span dir="ltr" className="truncate">
            {approvalTitle(card, requester)}
          </span>
          {subject && <span className="fact truncate">{subject}</span>}
          <span className="flex-none">{text}</span>
        </>
      }
    >
      <div className="mt-1 mb-3 ml-2.25 flex flex-col gap-2 border-l border-l-(--line) pl-5">
        {tool && <p className="fact text-ink-secondary">{tool}</p>}
        <RequestDetail text={card.subtitle} label={accessibleNames(card).details} />
        {card.skillRequest && <SkillProposalReview request={card.skillRequest} />}
        {note && <Banner tone="warning">{note}</Banner>}
      </div>
    </Fold>
  );
}
