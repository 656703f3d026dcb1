import { useEffect, useRef } from "react";
import { type ApprovalMessage, teamChangeOf } from "@/lib/approvals/approval-request";
import { approvalMeaningText, withheldApprovalReason } from "@/lib/approvals/approval-texts";
import { proposedChange } from "@/lib/approvals/proposed-change";
import { requestedControls } from "@/lib/approvals/requested-controls";
import { isFocusLost } from "@/lib/overlays/focus";
import type { ChatMessage } from "@/lib/records/message";
import { Banner } from "@/ui";
import { accessibleNames } from "./accessible-names";
import { ApprovalHeading } from "./approval-heading";
import { PendingApprovalActions } from "./pending-approval-actions";
import { RequestDetail } from "./request-detail";
import { SkillProposalReview } from "./skill-proposal-review";

export interface PendingApprovalBannerProps {
  /** One thread's pending requests. Only the first is shown. */
  readonly approvals: readonly ApprovalMessage[];
  /** The thread's messages, including the tool calls that wait for approval. */
  readonly messages: readonly ChatMessage[];
  readonly threadId: string;
  readonly requester?: string;
  readonly onCancelTurn: () => void;
}

/**
 * The panel where the user allows or denies requests. It stays mounted, empty, when none is pending: screen readers
 * only announce changes to a live region that already exists.
 */
export function PendingApprovalBanner({
  approvals,
  messages,
  threadId,
  requester,
  onCancelTurn,
}: PendingApprovalBannerProps) {
  const panel = useRef<HTMLElement>(null);
  const [approval, ...others] = approvals;
  const card = approval?.card;
  const requestId = card?.requestId;
  useEffect(() => {
    // If the composer or the previous request's button lost the focus when this request appeared, focus this panel.
    if (!requestId) panel.current?.blur();
    else if (isFocusLost()) panel.current?.focus({ preventScroll: true });
  }, [requestId]);

  const note = card && withheldApprovalReason(card);
  return (
    <section
      ref={panel}
      tabIndex={-1}
      data-tour={card && "approval"}
      aria-label={card && accessibleNames(card).request}
      // In a low window, a long request scrolls, so that its buttons can be reached.
      className={
        card &&
        "flex max-h-[calc(100dvh-var(--chat-header,8rem))] flex-col gap-2 overflow-y-auto px-2 *:shrink-0 pt-2 pb-2.5 outline-none"
      }
    >
      <div aria-live="polite">
        {card && <ApprovalHeading card={card} count={approvals.length} requester={requester} />}
      </div>
      {card && (
        <>
          {!teamChangeOf(card) && <p className="wrap-anywhere">{approvalMeaningText(card)}</p>}
          <RequestDetail
            text={[...requestedControls(card, messages), card.subtitle].join("\n")}
            label={accessibleNames(card).review}
            change={proposedChange(card, messages)}
          />
          {card.skillRequest && <SkillProposalReview request={card.skillRequest} />}
          {note && <Banner tone="warning">{note}</Banner>}
          <PendingApprovalActions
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
