import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { SearchField } from "@/ui";

export interface ModelSearch {
  readonly query: string;
  readonly isSearching: boolean;
  /** Whether all models are listed instead of the suggested ones. */
  readonly isExpanded: boolean;
  setQuery(query: string): void;
  setExpanded(isExpanded: boolean): void;
  reset(): void;
}

export function useModelSearch(): ModelSearch {
  const [query, setQuery] = useState("");
  const [isExpanded, setExpanded] = useState(false);
  return {
    query,
    isSearching: query.trim() !== "",
    isExpanded,
    setQuery,
    setExpanded,
    reset() {
      setQuery("");
      setExpanded(false);
    },
  };
}

interface ModelSearchFieldProps {
  readonly search: ModelSearch;
  readonly isLocal?: boolean;
}

/** Typing expands the list, so that it does not shrink back to the suggestions when the query is cleared. */
export function ModelSearchField({ search, isLocal = false }: ModelSearchFieldProps) {
  return (
    <SearchField
      label={translate(isLocal ? "model.searchLocal" : "model.search")}
      placeholder={translate("model.search")}
      value={search.query}
      className="mx-3 mb-1 flex-none"
      onChange={({ target }) => {
        search.setQuery(target.value);
        if (target.value) search.setExpanded(true);
      }}
    />
  );
}
