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
  const typed = foldText(query.trim());
  if (query.endsWith(" ") && candidates.some(({ name }) => foldText(name) === typed)) return [];
  return candidates.filter(({ name }) => foldText(name).includes(typed));
}
