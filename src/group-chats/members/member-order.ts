/**
 * Returns the ids of the chosen members: first the previous members in their order, then the new ones in the order of
 * `candidates`.
 */
export function orderedMemberIds(
  previous: readonly string[],
  chosen: ReadonlySet<string>,
  candidates: readonly string[],
): readonly string[] {
  const kept = previous.filter((id) => chosen.has(id));
  return [...kept, ...candidates.filter((id) => chosen.has(id) && !kept.includes(id))];
}
