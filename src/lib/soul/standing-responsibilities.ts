import { oneLine } from "@shared/values/one-line";
import { type BlockMarkers, markedBlockLines, withMarkedBlock, withoutMarkedBlock } from "./marked-block";

const MARKERS: BlockMarkers = { start: "<!-- goals -->", end: "<!-- /goals -->" };
const INTRODUCTION = [
  "## My standing responsibilities",
  "These are mine to look after without being asked. Keep them moving and tell the person when something needs them.",
];

/** The tasks that a bot looks after without being asked, as listed in its soul. */
export function standingResponsibilities(soul = ""): readonly string[] {
  return markedBlockLines(soul, MARKERS).flatMap((line) => /^\s*-\s+(.+)/.exec(line)?.[1]?.trim() || []);
}

/** Replaces the list of responsibilities in a soul. An empty list removes its section. */
export function setStandingResponsibilities(soul: string, items: readonly string[]): string {
  const lines = items.map(oneLine).filter(Boolean);
  if (lines.length === 0) return withoutMarkedBlock(soul, MARKERS);
  return withMarkedBlock(soul, MARKERS, [...INTRODUCTION, ...lines.map((line) => `- ${line}`)]);
}
