import type { SearchHit } from "@/lib/records/search-hit";
import { snippetParts } from "./snippet-parts";

/** A search hit's snippet with the match highlighted. */
export function HitSnippet(hit: SearchHit) {
  const { before, match, after } = snippetParts(hit);
  return (
    <>
      {before}
      <mark className="rounded-xs bg-accent-tint font-medium text-accent-text">{match}</mark>
      {after}
    </>
  );
}
