/**
 * A bot's soul is free text that the person and the bot both write. Parts that the app keeps up to date stand in it as
 * blocks between two marker lines. Changing a block moves it to the end and leaves all other text as it is. A block
 * counts only when its end stands after its start.
 */
export interface BlockMarkers {
  readonly start: string;
  readonly end: string;
}

/** The soul with the block made of these lines, in place of the one it had. */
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
