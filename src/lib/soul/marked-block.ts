/**
 * A bot's soul is free text that both the user and the bot edit. Sections that the app maintains are blocks between two
 * marker lines. Updating a block moves it to the end and preserves all other text. A block is valid only if its end
 * marker follows its start marker; an earlier start marker without an end is ordinary text.
 */
export interface BlockMarkers {
  readonly start: string;
  readonly end: string;
}

/** Replaces the block's content with `lines`, or adds the block. */
export function withMarkedBlock(soul: string, markers: BlockMarkers, lines: readonly string[]): string {
  const block = [markers.start, ...lines.map(withoutMarkers), markers.end].join("\n");
  return joinParagraphs(withoutMarkedBlock(soul, markers), block);
}

export function withoutMarkedBlock(soul: string, markers: BlockMarkers): string {
  const block = findBlock(soul, markers);
  if (!block) return soul.trim();
  return joinParagraphs(soul.slice(0, block.startsAt).trim(), soul.slice(block.endsAt + markers.end.length).trim());
}

/** The lines between the markers. */
export function markedBlockLines(soul: string, markers: BlockMarkers): readonly string[] {
  const block = findBlock(soul, markers);
  return block ? soul.slice(block.startsAt + markers.start.length, block.endsAt).split("\n") : [];
}

/** Blanks a soul's marker lines, for showing it to the user. The empty lines separate a list from the text after it. */
export function withoutMarkerLines(soul: string): string {
  return soul.replace(/^<!-- \/?[a-z-]+ -->/gm, "");
}

/** Splits every HTML comment opener in the text, so that user input is never mistaken for a marker. */
export function withoutMarkers(text: string): string {
  return text.replaceAll("<!--", "< !--");
}

function findBlock(soul: string, { start, end }: BlockMarkers) {
  const firstStart = soul.indexOf(start);
  const endsAt = firstStart < 0 ? -1 : soul.indexOf(end, firstStart);
  return endsAt < 0 ? undefined : { startsAt: soul.lastIndexOf(start, endsAt), endsAt };
}

function joinParagraphs(...parts: readonly string[]): string {
  return parts.filter(Boolean).join("\n\n");
}
