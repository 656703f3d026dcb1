import type { SkillRequest } from "@/lib/records/card";

/** The checksum of the text that the person read; without a readable preview there is nothing to vouch for. */
export function reviewedPreviewSha(request: Pick<SkillRequest, "preview" | "sha256">): string | undefined {
  return request.preview && /^[0-9a-f]{64}$/i.test(request.sha256) ? request.sha256 : undefined;
}
