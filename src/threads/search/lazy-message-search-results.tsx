import { Suspense } from "react";
import { lazy } from "@/lib/language/use-language";
import type { MessageSearchResultsProps } from "./message-search-results";

const Results = lazy(async () => ({ default: (await import("./message-search-results")).MessageSearchResults }));

/** The messages that match the search text. Their code is loaded when the user first types a search. */
export function MessageSearchResults(props: MessageSearchResultsProps) {
  return <Suspense>{props.query.trim() && <Results {...props} />}</Suspense>;
}
