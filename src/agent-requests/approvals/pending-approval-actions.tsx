import { onFirstClick } from "@shared/input/repeated-input";
import { approvalDecision, canBeAllowed } from "@/lib/approvals/approval-decision";
import { canApproveTogether, teamChangeOf } from "@/lib/approvals/approval-request";
import { translate } from "@/lib/language/translate";
import type { ApprovalCard } from "@/lib/records/card";
import { useAppStore, useDispatch } from "@/store";
import { Button, Tooltip } from "@/ui";
import { ClickShield } from "@/ui/click-shield";

export interface PendingApprovalActionsProps {
  readonly card: ApprovalCard;
  /** The thread's other pending requests. */
  readonly others: readonly ApprovalCard[];
  readonly threadId: string;
  readonly onCancelTurn: () => void;
}

/** The allow and deny buttons of a request. After a click they stay disabled, unless sending the decision fails. */
export function PendingApprovalActions({ card, others, threadId, onCancelTurn }: PendingApprovalActionsProps) {
  const dispatch = useDispatch();
  const decided = useAppStore(({ decidedRequests }) => decidedRequests[card.requestId]);
  const change = teamChangeOf(card);
  const together = [card, ...others].filter(canApproveTogether);

  function decideRequests(behavior: "allow" | "deny", ...cards: readonly ApprovalCard[]) {
    for (const each of cards) dispatch({ type: "decideRequest", threadId, ...approvalDecision(each, behavior) });
  }
  return (
    <div className="relative mt-1 flex flex-wrap items-center justify-end gap-2">
      {!change && (
        <Button variant="plain" className="mr-auto" onClick={onCancelTurn}>
          {translate("approval.action.cancelTurn")}
        </Button>
      )}
      {/* Grouped so that the decision buttons wrap to the next line together. */}
      <div className="flex flex-wrap justify-end gap-2">
        <Button
          autoFocus={change === "team-setup"}
          busy={decided === "deny"}
          disabled={decided !== undefined}
          onClick={onFirstClick(() => decideRequests("deny", card))}
        >
          {translate(change && change !== "skill" ? "approval.action.cancel" : "approval.action.deny")}
        </Button>
        {together.length > 1 && together[0] === card && (
          <Tooltip text={translate("approval.action.allowAllHint")}>
            <Button
              aria-description={translate("approval.action.allowAllHint")}
              disabled={decided !== undefined}
              onClick={onFirstClick(() => decideRequests("allow", ...together))}
            >
              {translate("approval.action.allowAll", { count: together.length })}
            </Button>
          </Tooltip>
        )}
        <Button
          variant="accent"
          busy={decided === "allow"}
          disabled={decided !== undefined || !canBeAllowed(card)}
          onClick={onFirstClick(() => decideRequests("allow", card))}
        >
          {allowLabel(card)}
        </Button>
      </div>
      <ClickShield key={together.length} />
    </div>
  );
}

function allowLabel(card: ApprovalCard): string {
  switch (teamChangeOf(card)) {
    case "team-setup":
      return card.options[0] ?? translate("approval.action.confirm");
    case "skill":
      return translate(card.skillRequest?.action === "update" ? "approval.action.update" : "approval.action.enable");
    case "profile":
    case "routine":
      return translate("approval.action.confirm");
    case undefined:
      return translate("approval.action.allowOnce");
  }
}
