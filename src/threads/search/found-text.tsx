import type { SearchHit } from "@/lib/records/search-hit";
import { snippetParts } from "./snippet-parts";

/** A piece of what was searched, with the found words marked. */
export function FoundText(hit: SearchHit) {
  const { before, match, after } = snippetParts(hit);
  return (
    <>
      {before}
      <mark className="rounded-xs bg-accent-tint font-medium text-accent-text">{match}</mark>
      {after}
    </>
  );
}
