import { oneLine } from "@shared/values/one-line";
import { type BlockMarkers, markedBlockLines, withMarkedBlock, withoutMarkedBlock } from "./marked-block";

const MARKERS: BlockMarkers = { start: "<!-- goals -->", end: "<!-- /goals -->" };
const INTRODUCTION = [
  "## My standing responsibilities",
  "These are mine to look after without being asked. Keep them moving and tell the person when something needs them.",
];

/** The tasks that a bot looks after without being asked, as listed in its soul. */
export function standingResponsibilities(soul = ""): readonly string[] {
  return markedBlockLines(soul, MARKERS).flatMap((line) => itemIn(line) || []);
}

/**
 * Changes the list of responsibilities in a soul. Users can edit the soul as a whole, so any other text that they have
 * written in the list's section is kept. Without responsibilities, the section is removed, and that text follows the
 * rest of the soul.
 */
export function setStandingResponsibilities(soul: string, items: readonly string[]): string {
  const wanted = items.map(oneLine).filter(Boolean);
  const listed = standingResponsibilities(soul).map(oneLine);
  const kept = markedBlockLines(soul, MARKERS).filter((line) => {
    const item = itemIn(line);
    return !item || wanted.includes(oneLine(item));
  });
  if (wanted.length === 0) {
    const ownText = kept.filter((line) => !INTRODUCTION.includes(line)).join("\n");
    return [withoutMarkedBlock(soul, MARKERS), ownText.trim()].filter(Boolean).join("\n\n");
  }
  const section = kept.join("\n").trim() || INTRODUCTION.join("\n");
  const added = wanted.filter((item) => !listed.includes(item)).map((item) => `- ${item}`);
  return withMarkedBlock(soul, MARKERS, [section, ...added]);
}

function itemIn(line: string): string | undefined {
  return /^\s*-\s+(.+)/.exec(line)?.[1]?.trim();
}
