import { type RefObject, useLayoutEffect } from "react";

/** Scrolls the list of a search's results to its top for each new query. */
export function useResultsFromTop(list: RefObject<HTMLElement | null>, query: string): void {
  useLayoutEffect(() => {
    if (query && list.current) list.current.scrollTop = 0;
  }, [list, query]);
}
