import { reasonOf } from "@shared/errors/reason";
import { ChevronDown, ChevronUp, X } from "lucide-react";
import { type KeyboardEvent, type Ref, useEffect, useRef, useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { failedLoad, type Loaded } from "@/lib/loading/loaded";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";
import { focusFirstOf } from "@/lib/overlays/focus";
import type { Bot } from "@/lib/records/bot";
import { matchedText, type SearchHit, type SearchResponse } from "@/lib/records/search-hit";
import { activeBranch } from "@/lib/threads/active-branch";
import { useStore } from "@/store";
import { useShowsToolCalls } from "@/store/use-shows-tool-calls";
import { openThreadAtMessage } from "@/threads";
import { Button, IconButton, SearchField } from "@/ui";
import { focusMessageView, messageElement, returnFocusOnUnmount } from "../column/thread-focus";
import { clearFoundText } from "../column/use-focus-message";

const SEARCH_DEBOUNCE_MS = 180;
const NOTHING: Loaded<readonly SearchHit[]> = { status: "loaded", value: [] };

export interface FindInThreadProps {
  readonly threadId: string;
  readonly field: Ref<HTMLInputElement>;
  readonly onClose: () => void;
}

/**
 * The find bar. It searches all messages that the backend has loaded, also those not rendered, and steps through the
 * hits.
 */
export function FindInThread({ threadId, field, onClose }: FindInThreadProps) {
  const store = useStore();
  const [query, setQuery] = useState("");
  const [found, setFound] = useState<Loaded<readonly SearchHit[]>>(NOTHING);
  const { value: hits = [] } = found;
  const [isPartial, setIsPartial] = useState(false);
  const [index, setIndex] = useState(0);
  const [opener] = useState(() => document.activeElement);
  const search = useRef<AbortController>(null);
  const showsToolCalls = useShowsToolCalls();
  useEffect(
    () => () => {
      search.current?.abort();
      clearFoundText();
    },
    [],
  );

  async function showHit(hit: SearchHit | undefined, place: number) {
    setIndex(place);
    if (!hit) return;
    await openThreadAtMessage(store, { ...hit, text: matchedText(hit) }).catch((error) =>
      showError(reasonOf(error) || translate("chat.find.unavailable")),
    );
  }
  /** Runs a debounced search and ignores responses to earlier queries. */
  async function runSearch(text: string) {
    search.current?.abort();
    const own = new AbortController();
    search.current = own;
    const { signal } = own;
    setQuery(text);
    if (!text.trim()) return setFound(NOTHING);
    setFound({ status: "loading", value: hits });
    await new Promise((resolve) => setTimeout(resolve, SEARCH_DEBOUNCE_MS));
    if (signal.aborted) return;
    const parameters = new URLSearchParams({ q: text.trim(), threadId });
    if (!showsToolCalls) parameters.set("tools", "0");
    try {
      const { hits: all = [], isPartial = false } = await fetchLocalApi<SearchResponse>(`/api/search?${parameters}`);
      if (signal.aborted) return;
      const value = hitsInShownVersion(
        all,
        store.state().bots.find((bot) => bot.threadId === threadId),
      );
      setIsPartial(isPartial);
      setFound({ status: "loaded", value });
      await showHit(value[0], 0);
    } catch (error) {
      if (!signal.aborted) setFound(failedLoad<readonly SearchHit[]>(error, undefined, translate("chat.find.failed")));
    }
  }
  function stepThroughHits(by: number) {
    const place = (index + by + hits.length) % hits.length;
    void showHit(hits[place], place);
  }
  /** Closes the bar and moves focus to the current hit, or else back to where it was. */
  function closeSearch() {
    const hit = hits[index];
    const found = hit && messageElement(hit.messageId);
    if (found) focusMessageView(found);
    else if (opener instanceof HTMLElement) focusFirstOf([opener]);
    onClose();
  }
  function handleKeyDown(event: KeyboardEvent) {
    const isStep = event.key === "Enter" && event.target instanceof HTMLInputElement;
    if (isImeComposing(event.nativeEvent) || (event.key !== "Escape" && !isStep)) return;
    event.preventDefault();
    if (!isStep) closeSearch();
    else if (found.status === "failed") void runSearch(query);
    else if (hits.length > 0) stepThroughHits(event.shiftKey ? -1 : 1);
  }

  const label = translate("chat.find.placeholder");
  return (
    // biome-ignore lint/a11y/useSemanticElements: not every browser supports <search>
    <div
      ref={returnFocusOnUnmount}
      role="search"
      className="flex flex-none items-center gap-1 border-b py-1.5 pr-2.5 pl-4"
      onKeyDown={handleKeyDown}
    >
      <div className="min-w-0 max-w-72 flex-1 [&_::-webkit-search-cancel-button]:hidden">
        <SearchField
          ref={field}
          autoFocus
          label={label}
          placeholder={label}
          value={query}
          onChange={({ target }) => void runSearch(target.value)}
        />
      </div>
      <span role="status" className="me-auto flex-none px-2 text-ink-secondary text-sm">
        {statusOf()}
      </span>
      {found.status === "failed" && (
        <Button variant="plain" onClick={() => void runSearch(query)}>
          {translate("common.tryAgain")}
        </Button>
      )}
      <IconButton
        icon={<ChevronUp />}
        label={translate("chat.find.previous")}
        disabled={hits.length === 0}
        onClick={() => stepThroughHits(-1)}
      />
      <IconButton
        icon={<ChevronDown />}
        label={translate("chat.find.next")}
        disabled={hits.length === 0}
        onClick={() => stepThroughHits(1)}
      />
      <IconButton icon={<X />} label={translate("chat.find.close")} onClick={closeSearch} />
    </div>
  );

  function statusOf(): string {
    if (found.status === "failed") return found.reason;
    if (found.status === "loading") return translate("chat.find.searching");
    if (!query.trim()) return "";
    if (hits.length === 0) return translate(isPartial ? "chat.find.noneInNewest" : "chat.find.noResults");
    return translate("chat.find.position", { index: index + 1, count: `${hits.length}${isPartial ? "+" : ""}` });
  }
}

/**
 * Leaves out the hits in other versions of edited messages, because showing one would hide the messages that the user
 * is reading. If all hits are in other versions, returns them all.
 */
export function hitsInShownVersion(hits: readonly SearchHit[], bot: Bot | undefined): readonly SearchHit[] {
  if (!bot) return hits;
  const shown = new Set(activeBranch(bot).map(({ id }) => id));
  const inVersion = hits.filter(({ messageId }) => shown.has(messageId));
  return inVersion.length > 0 ? inVersion : hits;
}
