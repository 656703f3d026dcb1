import { teamChangeOf } from "@/lib/approvals/approval-request";
import { type MessageKey, translate } from "@/lib/language/translate";
import type { ApprovalCard } from "@/lib/records/card";

interface Names<Name> {
  /** The label of the whole pending request. */
  readonly request: Name;
  /** The label of the request's text: `review` while it is pending, `details` in the transcript. */
  readonly review: Name;
  readonly details: Name;
}

const ANY: Names<MessageKey> = {
  request: "approval.aria.pending",
  review: "approval.aria.reviewDetails",
  details: "approval.aria.details",
};

const NAMES = {
  "team-setup": ANY,
  skill: {
    request: "approval.aria.pendingSkill",
    review: "approval.aria.reviewSkill",
    details: "approval.aria.skillDetails",
  },
  profile: {
    request: "approval.aria.pendingProfile",
    review: "approval.aria.reviewProfile",
    details: "approval.aria.profileChange",
  },
  routine: {
    request: "approval.aria.pendingRoutine",
    review: "approval.aria.reviewRoutine",
    details: "approval.aria.routineDetails",
  },
} as const;

export function accessibleNames(card: ApprovalCard): Names<string> {
  const change = teamChangeOf(card);
  const { request, review, details } = change ? NAMES[change] : ANY;
  return { request: translate(request), review: translate(review), details: translate(details) };
}
