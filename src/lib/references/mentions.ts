/** A bot that a message can mention. */
export interface MentionPeer {
  readonly name: string;
  readonly color: string;
  readonly hidden?: boolean;
}

/** The range from the "@" to the end of the name. `peer` is missing for "@everyone". */
export interface MentionRange<Peer extends MentionPeer = MentionPeer> {
  readonly start: number;
  readonly end: number;
  readonly peer?: Peer;
}

const EVERYONE = "everyone";

/** Finds @mentions of peers. The longest matching name wins ("Anna" over "Ann"). */
export function findMentions<Peer extends MentionPeer>(
  text: string,
  peers: readonly Peer[],
  allowsEveryone = false,
): MentionRange<Peer>[] {
  const candidates = peers
    .filter(({ hidden, name }) => !hidden && name.trim() !== "")
    .toSorted((one, other) => other.name.length - one.name.length);
  const ranges: MentionRange<Peer>[] = [];
  for (let at = text.indexOf("@"); at >= 0; at = text.indexOf("@", Math.max(at + 1, ranges.at(-1)?.end ?? 0))) {
    if (at > 0 && !/\s/.test(text[at - 1] ?? "")) continue;
    const start = at + 1;
    if (allowsEveryone && isNamedAt(text, start, EVERYONE)) {
      ranges.push({ start: at, end: start + EVERYONE.length });
      continue;
    }
    const peer = candidates.find(({ name }) => isNamedAt(text, start, name));
    if (peer) ranges.push({ start: at, end: start + peer.name.length, peer });
  }
  return ranges;
}

/** The suggestions for a partly typed name; empty once a full name is followed by a space. */
export function filterMentionCandidates<Candidate extends { readonly name: string }>(
  candidates: readonly Candidate[],
  query: string,
): readonly Candidate[] {
  const typed = query.trim().toLowerCase();
  if (query.endsWith(" ") && candidates.some(({ name }) => name.toLowerCase() === typed)) return [];
  return candidates.filter(({ name }) => name.toLowerCase().includes(typed));
}

function isNamedAt(text: string, start: number, name: string): boolean {
  const end = start + name.length;
  return (
    text.slice(start, end).toLowerCase() === name.toLowerCase() &&
    !/^[\p{L}\p{N}\p{M}_]/u.test(text.slice(end, end + 2))
  );
}
