import type { SearchHit } from "@/lib/records/search-hit";

/** A piece of what was searched, with the found words marked. */
export function FoundText({ snippet, matchStart, matchLength }: SearchHit) {
  const matchEnd = matchStart + matchLength;
  return (
    <>
      {snippet.slice(0, matchStart)}
      <mark className="rounded-xs bg-accent-tint font-medium text-accent-text">
        {snippet.slice(matchStart, matchEnd)}
      </mark>
      {snippet.slice(matchEnd)}
    </>
  );
}
