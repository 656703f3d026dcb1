import { foldText } from "@/lib/text/fold-text";
/** A bot that a message can mention. */
export interface MentionPeer {
  readonly name: string;
  readonly color: string;
  readonly hidden?: boolean;
}

/** The bots whose names match a partly typed mention. Empty once a full name is followed by a space. */
export function filterMentionCandidates<Candidate extends { readonly name: string }>(
  candidates: readonly Candidate[],
  query: string,
): readonly Candidate[] {
  if (isCompleteMention(candidates, query)) return [];
  const typed = foldText(query.trim());
  return candidates.filter(({ name }) => foldText(name).includes(typed));
}

/** Whether the query is the full name of a candidate, followed by a space. */
export function isCompleteMention(candidates: readonly { readonly name: string }[], query: string): boolean {
  const typed = foldText(query.trim());
  return query.endsWith(" ") && candidates.some(({ name }) => foldText(name) === typed);
}
