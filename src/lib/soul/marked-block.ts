/**
 * A bot's soul is free text that both the user and the bot edit. Sections that the app maintains are blocks between two
 * marker lines. Updating a block moves it to the end and preserves all other text. A block is valid only if its end
 * marker follows its start marker.
 */
export interface BlockMarkers {
  readonly start: string;
  readonly end: string;
}

/** Replaces or adds the block, with these lines as its content. */
export function withMarkedBlock(soul: string, markers: BlockMarkers, lines: readonly string[]): string {
  const block = [markers.start, ...lines, markers.end].join("\n");
  return joinParagraphs(withoutMarkedBlock(soul, markers), block);
}

export function withoutMarkedBlock(soul: string, { start, end }: BlockMarkers): string {
  const startsAt = soul.indexOf(start);
  const endsAt = startsAt < 0 ? -1 : soul.indexOf(end, startsAt);
  if (endsAt < 0) return soul.trim();
  return joinParagraphs(soul.slice(0, startsAt).trim(), soul.slice(endsAt + end.length).trim());
}

function joinParagraphs(...parts: readonly string[]): string {
  return parts.filter(Boolean).join("\n\n");
}
