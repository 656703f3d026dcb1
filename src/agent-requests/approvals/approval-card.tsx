import { Check, ChevronRight, Hand, X } from "lucide-react";
import type { ApprovalMessage } from "@/lib/approvals/approval-request";
import { withheldApprovalReason } from "@/lib/approvals/approval-texts";
import { Banner, Plate } from "@/ui";
import { classNames } from "@/ui/class-names";
import { accessibleNames } from "./accessible-names";
import { type ApprovalStatus, approvalStatus } from "./approval-status";
import { approvalTitle, toolWord } from "./approval-title";
import { RequestDetail } from "./request-detail";
import { SkillProposalReview } from "./skill-proposal-review";

const LOOKS = {
  waiting: { tone: "warning", icon: <Hand className="size-3" />, text: "text-warning" },
  allowed: { tone: "success", icon: <Check className="size-3" />, text: "text-ink-secondary" },
  refused: { tone: "danger", icon: <X className="size-3" />, text: "text-ink-secondary" },
} as const satisfies Record<ApprovalStatus["state"], object>;

export interface ApprovalCardProps {
  readonly message: ApprovalMessage;
  readonly requester?: string;
}

/** An approval request and its outcome, as a transcript row. The user decides it in `PendingApprovalBanner`. */
export function ApprovalCard({ message: { card }, requester }: ApprovalCardProps) {
  const status = approvalStatus(card);
  const { tone, icon, text } = LOOKS[status.state];
  const tool = toolWord(card);
  const note = withheldApprovalReason(card);
  return (
    <details className="group/request rounded-lg bg-card inset-ring inset-ring-hairline">
      <summary className="flex min-h-10 list-none items-center gap-2.5 rounded-lg py-1.5 pr-3 pl-2.5">
        <Plate tone={tone}>{icon}</Plate>
        <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2.5">
          <span className="wrap-anywhere font-medium">{approvalTitle(card, requester)}</span>
          <span className="fact min-w-0 flex-1 basis-24 truncate text-ink-secondary">
            {!card.teamSetupRequest && card.subtitle.split("\n")[0]}
          </span>
          <span className={classNames("text-sm", text)}>{status.text}</span>
        </span>
        <ChevronRight className="size-3 text-ink-tertiary transition-transform group-open/request:rotate-90" />
      </summary>
      <div className="flex flex-col gap-2 px-2.5 pb-2.5">
        {tool && <p className="fact text-ink-secondary">{tool}</p>}
        <RequestDetail text={card.subtitle} label={accessibleNames(card).details} />
        {card.skillRequest && <SkillProposalReview request={card.skillRequest} />}
        {note && <Banner tone="warning">{note}</Banner>}
      </div>
    </details>
  );
}
