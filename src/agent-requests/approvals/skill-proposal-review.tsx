import { reviewedPreviewSha } from "@/lib/approvals/reviewed-preview";
import type { SkillRequest } from "@/lib/records/card";
import { Banner } from "@/ui";
import { RequestDetail } from "./request-detail";

/** Shows the full text of a proposed skill. A proposal without a reviewable preview cannot be approved. */
export function SkillProposalReview({ request }: { readonly request: SkillRequest }) {
  const sha = reviewedPreviewSha(request);
  const isUpdate = request.action === "update";
  if (!sha) {
    return (
      <Banner>
        This proposal was created by an older build and cannot be safely applied. Deny it, then ask the bot to
        {isUpdate ? " propose the update again." : " create the skill again."}
      </Banner>
    );
  }
  return (
    <div className="flex flex-col gap-2">
      <p className="flex gap-2">
        <span className="flex-1">
          Review the complete SKILL.md before {isUpdate ? "replacing the current version" : "enabling"}
        </span>
        <span className="fact text-ink-secondary" title={sha}>
          sha256 {sha.slice(0, 8)}
        </span>
      </p>
      <p className="text-ink-secondary text-sm">Source: {request.source || "Unknown"}</p>
      <RequestDetail text={request.preview} label={`Full SKILL.md for ${request.name}`} className="max-h-64" />
    </div>
  );
}
