import { withoutMarks } from "@/lib/conversation/preview-line";
import type { SearchHit } from "@/lib/records/search-hit";

/** With more before them, the found words would be cut off at the end of a narrow row. */
const LONGEST_LEAD = 24;

export interface SnippetParts {
  readonly before: string;
  readonly match: string;
  readonly after: string;
}

/** The found words as they were written, between what stands around them as plain text. */
export function snippetParts(hit: Pick<SearchHit, "kind" | "snippet" | "matchStart" | "matchLength">): SnippetParts {
  const { kind, snippet, matchStart, matchLength } = hit;
  const matchEnd = matchStart + matchLength;
  const plain = (text: string) => (kind === "text" ? withoutMarks(text) : text).replace(/\s+/g, " ");
  return {
    before: endOf(plain(snippet.slice(0, matchStart))),
    match: snippet.slice(matchStart, matchEnd),
    after: plain(snippet.slice(matchEnd)),
  };
}

/** Begins with a whole word, where there is one. */
function endOf(text: string): string {
  const signs = [...text];
  if (signs.length <= LONGEST_LEAD) return text;
  const end = signs.slice(-LONGEST_LEAD).join("");
  return `…${end.replace(/^\S* (?=\S)/, "")}`;
}
