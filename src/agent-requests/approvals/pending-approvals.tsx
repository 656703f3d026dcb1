import { useEffect, useRef } from "react";
import { type ApprovalMessage, teamChangeOf } from "@/lib/approvals/approval-request";
import { approvalMeaningText, heldNote } from "@/lib/approvals/approval-texts";
import { isFocusLost } from "@/lib/overlays/focus";
import { Banner } from "@/ui";
import { accessibleNames } from "./accessible-names";
import { ApprovalActions } from "./approval-actions";
import { ApprovalHeading } from "./approval-heading";
import { RequestDetail } from "./request-detail";
import { SkillProposalReview } from "./skill-proposal-review";

export interface PendingApprovalsProps {
  /** The open requests of one thread. The first is put to the person, the others follow. */
  readonly approvals: readonly ApprovalMessage[];
  readonly threadId: string;
  /** The name of the bot that asks. */
  readonly requester?: string;
  readonly onCancelTurn: () => void;
}

/**
 * Where the person decides what a bot may do. It stays on the page while nothing is open, with nothing to see: only a
 * region that was there before is read out when a request comes up.
 */
export function PendingApprovals({ approvals, threadId, requester, onCancelTurn }: PendingApprovalsProps) {
  const panel = useRef<HTMLElement>(null);
  const [approval, ...others] = approvals;
  const card = approval?.card;
  const requestId = card?.requestId;
  useEffect(() => {
    // The text field, or the button of the request before, had the focus and cannot keep it.
    if (!requestId) panel.current?.blur();
    else if (isFocusLost()) panel.current?.focus({ preventScroll: true });
  }, [requestId]);

  const note = card && heldNote(card);
  return (
    <section
      ref={panel}
      tabIndex={-1}
      aria-label={card && accessibleNames(card).request}
      className={card && "flex flex-col gap-2 px-2 pt-2 pb-2.5 outline-none"}
    >
      <div aria-live="polite">
        {card && <ApprovalHeading card={card} count={approvals.length} requester={requester} />}
      </div>
      {card && (
        <>
          {!teamChangeOf(card) && <p className="wrap-anywhere">{approvalMeaningText(card)}</p>}
          <RequestDetail text={card.subtitle} label={accessibleNames(card).review} />
          {card.skillRequest && <SkillProposalReview request={card.skillRequest} />}
          {note && <Banner tone="warning">{note}</Banner>}
          <ApprovalActions
            key={requestId}
            card={card}
            others={others.map((other) => other.card)}
            threadId={threadId}
            onCancelTurn={onCancelTurn}
          />
        </>
      )}
    </section>
  );
}
