import type { SkillRequest } from "@/lib/records/card";

/** The SHA-256 of the preview that the user reviewed; undefined if the preview or a valid hash is missing. */
export function reviewedPreviewSha(request: Pick<SkillRequest, "preview" | "sha256">): string | undefined {
  return request.preview && /^[0-9a-f]{64}$/i.test(request.sha256) ? request.sha256 : undefined;
}
