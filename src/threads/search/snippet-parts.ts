import { stripMarkdown } from "@/lib/conversation/preview-line";
import type { SearchHit } from "@/lib/records/search-hit";

/** Maximum number of characters before the match; more would push it out of a narrow row. */
const MAX_LEAD_LENGTH = 24;

export interface SnippetParts {
  readonly before: string;
  readonly match: string;
  readonly after: string;
}

/** Splits a snippet into the exact match and the text around it. Markdown is removed only from the text around it. */
export function snippetParts(hit: Pick<SearchHit, "kind" | "snippet" | "matchStart" | "matchLength">): SnippetParts {
  const { kind, snippet, matchStart, matchLength } = hit;
  const matchEnd = matchStart + matchLength;
  // The match may be inside the text of a link, whose syntax is then split between the text before and after the match.
  const stripSyntax = (text: string) =>
    stripMarkdown(text.replace(/!?\[([^[\]]*)$/, "$1").replace(/^([^[\]]*)\]\((?:[^()]|\([^()]*\))*(?:\)|$)/, "$1"));
  const toPlainText = (text: string) => (kind === "text" ? stripSyntax(text) : text).replace(/\s+/g, " ");
  return {
    before: lastCharacters(toPlainText(snippet.slice(0, matchStart))),
    match: snippet.slice(matchStart, matchEnd),
    after: toPlainText(snippet.slice(matchEnd)),
  };
}

/** Shortens text to its last characters, starting at a word boundary where possible. */
function lastCharacters(text: string): string {
  const characters = [...text];
  if (characters.length <= MAX_LEAD_LENGTH) return text;
  const end = characters.slice(-MAX_LEAD_LENGTH).join("");
  return `…${end.replace(/^\S* (?=\S)/, "")}`;
}
