/**
 * Returns the ids of the chosen members: first the previous members in their order, then the new ones in the order of
 * `candidates`. A previous member that is not a candidate is a deleted bot, and is left out.
 */
export function orderedMemberIds(
  previous: readonly string[],
  chosen: ReadonlySet<string>,
  candidates: readonly string[],
): readonly string[] {
  const kept = previous.filter((id) => chosen.has(id) && candidates.includes(id));
  return [...kept, ...candidates.filter((id) => chosen.has(id) && !kept.includes(id))];
}
