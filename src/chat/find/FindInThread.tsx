import { ChevronDown, ChevronUp, X } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { belongsToComposition } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { SearchHit } from "@/lib/records/search-hit";
import { useDispatch, useStore } from "@/store";
import { openThreadAtMessage } from "@/threads";
import { IconButton, SearchField } from "@/ui";

const MOST_HITS = 100;
const SEARCHES_AFTER_MS = 180;

export interface FindInThreadProps {
  readonly threadId: string;
  readonly onClose: () => void;
}

/** Finds words in a thread, however long ago they were said, and leads from one place to the next. */
export function FindInThread({ threadId, onClose }: FindInThreadProps) {
  const store = useStore();
  const dispatch = useDispatch();
  const [query, setQuery] = useState("");
  const [hits, setHits] = useState<readonly SearchHit[]>([]);
  const [index, setIndex] = useState(0);
  const [isSearching, setSearching] = useState(false);
  const search = useRef<AbortController>(null);
  useEffect(() => () => search.current?.abort(), []);

  const report = (problem: unknown, otherwise: string) =>
    dispatch({ type: "error", message: (problem instanceof Error && problem.message) || otherwise });

  async function show(found: readonly SearchHit[], place: number) {
    const hit = found[place];
    setIndex(place);
    if (!hit) return;
    await openThreadAtMessage(store, hit).catch((problem) => report(problem, translate("chat.find.unavailable")));
  }
  /** An answer to what was typed before changes nothing. */
  async function find(text: string) {
    search.current?.abort();
    const own = new AbortController();
    search.current = own;
    const { signal } = own;
    setQuery(text);
    setSearching(text.trim() !== "");
    if (!text.trim()) {
      setHits([]);
      return;
    }
    await new Promise((resolve) => setTimeout(resolve, SEARCHES_AFTER_MS));
    if (signal.aborted) return;
    const parameters = new URLSearchParams({ q: text.trim(), limit: String(MOST_HITS), threadId });
    let found: readonly SearchHit[] = [];
    try {
      const answer = await fetchLocalApi<{ hits?: readonly SearchHit[] }>(`/api/search?${parameters}`);
      if (Array.isArray(answer.hits)) found = answer.hits;
    } catch (problem) {
      if (!signal.aborted) report(problem, translate("chat.find.failed"));
    }
    if (signal.aborted) return;
    setHits(found);
    setSearching(false);
    await show(found, 0);
  }
  const step = (by: number) => void show(hits, (index + by + hits.length) % hits.length);
  function answerKey(event: KeyboardEvent) {
    if (belongsToComposition(event.nativeEvent)) return;
    if (event.key !== "Escape" && event.key !== "Enter") return;
    event.preventDefault();
    if (event.key === "Escape") onClose();
    else if (hits.length > 0) step(event.shiftKey ? -1 : 1);
  }

  const label = translate("chat.find.placeholder");
  return (
    // biome-ignore lint/a11y/useSemanticElements: the element is not known everywhere
    <div role="search" className="flex flex-none items-center gap-1 border-b py-1.5 pr-2.5 pl-4">
      <div className="w-72 max-w-full">
        <SearchField
          autoFocus
          label={label}
          placeholder={label}
          value={query}
          onChange={({ target }) => void find(target.value)}
          onKeyDown={answerKey}
        />
      </div>
      <span role="status" className="min-w-24 flex-1 px-2 text-ink-secondary text-sm">
        {statusOf()}
      </span>
      <IconButton
        icon={<ChevronUp />}
        label={translate("chat.find.previous")}
        disabled={hits.length === 0}
        onClick={() => step(-1)}
      />
      <IconButton
        icon={<ChevronDown />}
        label={translate("chat.find.next")}
        disabled={hits.length === 0}
        onClick={() => step(1)}
      />
      <IconButton icon={<X />} label={translate("chat.find.close")} onClick={onClose} />
    </div>
  );

  function statusOf(): string {
    if (isSearching) return translate("chat.find.searching");
    if (!query.trim()) return "";
    if (hits.length === 0) return translate("chat.find.noResults");
    return translate("chat.find.position", { index: index + 1, count: hits.length });
  }
}
