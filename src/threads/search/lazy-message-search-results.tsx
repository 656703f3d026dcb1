import { Suspense } from "react";
import { lazy } from "@/lib/language/use-language";
import type { MessageSearchResultsProps } from "./message-search-results";

const Results = lazy(async () => ({ default: (await import("./message-search-results")).MessageSearchResults }));

/** Loads the search results component when the user first types a search: the first screen does not need its code. */
export function MessageSearchResults(props: MessageSearchResultsProps) {
  return <Suspense>{props.query.trim() && <Results {...props} />}</Suspense>;
}
