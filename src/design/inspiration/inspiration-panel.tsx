import type { DesignBridge } from "@shared/bridge/design";
import type { InspirationItem, InspirationKind } from "@shared/design/inspiration";
import { RefreshCw, X } from "lucide-react";
import {
  type FormEvent,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
  useSyncExternalStore,
} from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { hasOpenLayer } from "@/lib/overlays/layers";
import { useReturnFocus } from "@/lib/overlays/use-return-focus";
import { Button, Chip, ErrorLine, IconButton, SearchField, SegmentedControl, Skeleton, StatusTag } from "@/ui";
import { classNames } from "@/ui/class-names";
import { toggleInspiration } from "../actions/editor";
import { useCapturedKeys } from "../chrome/use-captured-keys";
import { useDesignSession } from "../session-context";
import { INSPIRATION_KINDS, PLATFORM_NAMES, platformOf } from "./kinds";
import { ResultCard } from "./result-card";
import { ResultDialog } from "./result-dialog";
import { createInspirationSearch, type InspirationSearch, type SearchState } from "./search";
import { pickSuggestions } from "./suggestions";

/**
 * Searches for screens of existing products, which can be passed to the agent. The panel covers the editor's work area
 * and keeps no state when it is closed.
 */
export default function InspirationPanel() {
  const session = useDesignSession();
  const field = useRef<HTMLInputElement>(null);
  const [search] = useState(() => createInspirationSearch(session.bridge));
  const state = useSyncExternalStore(search.subscribe, search.get);
  const [text, setText] = useState("");
  const [suggestions, setSuggestions] = useState(() => pickSuggestions(state.kind));
  const [opened, setOpened] = useState<InspirationItem | null>(null);
  const isAvailable = useAvailability(session.bridge);
  const close = () => toggleInspiration(session);
  useCapturedKeys({ i: close });
  useEscape(close);
  useReturnFocus();

  const kind = INSPIRATION_KINDS.find(({ value }) => value === state.kind);
  const isPortrait = state.kind !== "sections" && state.platform === "ios";
  function showKind(value: InspirationKind) {
    search.showKind(value);
    setSuggestions(pickSuggestions(value));
    field.current?.focus();
  }
  function submit(event: FormEvent) {
    event.preventDefault();
    void search.search(text);
  }
  function searchFor(phrase: string) {
    setText(phrase);
    void search.search(phrase);
  }

  return (
    <section
      aria-label="Inspiration"
      className="absolute inset-0 z-20 overflow-y-auto bg-inset transition-opacity duration-fold starting:opacity-0"
    >
      <div className="mx-auto flex min-h-full max-w-300 flex-col px-8 py-6">
        <header className="flex items-start gap-4">
          <div className="min-w-0 flex-1">
            <h2 className="font-semibold text-2xl">Inspiration</h2>
            <p className="mt-0.5 text-ink-secondary">
              Real screens from Mobbin. Pick one and the agent builds it in your design.
            </p>
          </div>
          <IconButton size="large" icon={<X />} label="Close Inspiration" onClick={close} />
        </header>
        <div className="sticky top-0 z-10 -mx-2 mt-2 flex flex-col gap-3 bg-inset px-2 py-3">
          <form className="flex gap-2" onSubmit={submit}>
            <SegmentedControl
              role="tablist"
              label="Kind"
              options={INSPIRATION_KINDS}
              value={state.kind}
              onChange={showKind}
            />
            <SearchField
              ref={field}
              autoFocus
              label="Search Mobbin"
              placeholder={kind?.placeholder}
              className="min-w-0 flex-1"
              value={text}
              onChange={({ target }) => setText(target.value)}
            />
            <Button
              type="submit"
              size="large"
              variant="accent"
              busy={state.running === "search"}
              disabled={!text.trim() || isAvailable === false}
            >
              Search
            </Button>
          </form>
          <Options search={search} state={state} />
        </div>
        <div className="flex flex-1 flex-col pt-2 pb-8">
          <Body
            {...{ state, isAvailable, isPortrait, suggestions }}
            onRetry={() => void search.search(state.shownQuery ?? text)}
            onMore={() => void search.loadMore()}
            onOpen={setOpened}
            onPhrase={searchFor}
            onMoreIdeas={() => setSuggestions(pickSuggestions(state.kind))}
          />
        </div>
      </div>
      {opened && (
        <ResultDialog item={opened} platform={platformOf(opened, state.platform)} onClose={() => setOpened(null)} />
      )}
    </section>
  );
}

/** Returns whether the search is available; undefined until the shell has answered. */
function useAvailability({ inspirationAvailable }: DesignBridge): boolean | undefined {
  const [isAvailable, setAvailable] = useState<boolean>();
  useEffect(() => {
    const asking = inspirationAvailable?.() ?? Promise.resolve(false);
    asking.then(setAvailable, () => setAvailable(false));
  }, [inspirationAvailable]);
  return isAvailable;
}

/** Calls the listener when Escape is pressed, also in the search field, but not while a dialog or menu is open. */
function useEscape(onEscape: () => void): void {
  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== "Escape" || isImeComposing(event) || hasOpenLayer()) return;
    event.preventDefault();
    event.stopPropagation();
    onEscape();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => handleKeyDown(event);
    window.addEventListener("keydown", listener, true);
    return () => window.removeEventListener("keydown", listener, true);
  }, []);
}

const PLATFORMS = (["ios", "web"] as const).map((value) => ({ value, label: PLATFORM_NAMES[value] }));

const DEPTHS = [
  { value: "standard", label: <Depth name="Standard" credits={0} /> },
  { value: "deep", label: <Depth name="Deep" credits={5} /> },
] as const;

function Depth({ name, credits }: { readonly name: string; readonly credits: number }) {
  return (
    <span className="flex items-center gap-1.5">
      {name}
      <StatusTag tone={credits > 0 ? "warning" : undefined}>{credits} credits</StatusTag>
    </span>
  );
}

function Options({ search, state }: { readonly search: InspirationSearch; readonly state: SearchState }) {
  const { kind, platform, isDeep, shownQuery, running, items } = state;
  return (
    <div className="flex min-h-button flex-wrap items-center gap-2">
      {kind !== "sections" && (
        <SegmentedControl label="Platform" options={PLATFORMS} value={platform} onChange={search.showPlatform} />
      )}
      {kind === "screens" && (
        <SegmentedControl
          label="Depth"
          options={DEPTHS}
          value={isDeep ? "deep" : "standard"}
          onChange={(depth) => search.setDeep(depth === "deep")}
        />
      )}
      <p role="status" className="ml-auto truncate text-ink-secondary tabular-nums">
        {shownQuery !== null && !running && `${items.length} ${kind} for “${shownQuery}”`}
      </p>
    </div>
  );
}

interface BodyProps {
  readonly state: SearchState;
  readonly isAvailable: boolean | undefined;
  readonly isPortrait: boolean;
  readonly suggestions: readonly string[];
  readonly onRetry: () => void;
  readonly onMore: () => void;
  readonly onOpen: (item: InspirationItem) => void;
  readonly onPhrase: (phrase: string) => void;
  readonly onMoreIdeas: () => void;
}

function Body({ state, isAvailable, isPortrait, suggestions, ...on }: BodyProps) {
  const { shownQuery, items, hasMore, running, error } = state;
  if (isAvailable === false) {
    return (
      <Message
        title="Sign in to Orvane to search"
        detail="Inspiration searches real screens through your Orvane account. Sign in, then open Inspiration again."
      />
    );
  }
  if (error && items.length === 0) {
    return (
      <Message title="Couldn't search Mobbin" detail={error}>
        <Button onClick={on.onRetry}>Try again</Button>
      </Message>
    );
  }
  if (running === "search") {
    return (
      <Grid isPortrait={isPortrait}>
        {Array.from({ length: 12 }, (_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the placeholders are all alike
          <li key={index}>
            <Skeleton className={classNames("rounded-lg", isPortrait ? "aspect-9/19" : "aspect-16/10")} />
          </li>
        ))}
      </Grid>
    );
  }
  if (shownQuery === null) {
    return (
      <Message title="Try one of these">
        <div className="flex max-w-160 flex-wrap justify-center gap-2">
          {suggestions.map((phrase) => (
            <Chip key={phrase} outlined onClick={() => on.onPhrase(phrase)}>
              {phrase}
            </Chip>
          ))}
        </div>
        <Button variant="plain" icon={<RefreshCw />} className="mt-4" onClick={on.onMoreIdeas}>
          More ideas
        </Button>
      </Message>
    );
  }
  if (items.length === 0) {
    return <Message title="Nothing matched" detail="Try different words, or switch between iOS and Web." />;
  }
  return (
    <>
      <Grid isPortrait={isPortrait}>
        {items.map((item) => (
          <ResultCard key={item.id} item={item} isPortrait={isPortrait} onOpen={() => on.onOpen(item)} />
        ))}
      </Grid>
      {hasMore && (
        <div className="mt-8 flex flex-col items-center gap-2">
          <ErrorLine text={error} />
          <Button size="large" busy={running === "more"} onClick={on.onMore}>
            Load more
          </Button>
        </div>
      )}
    </>
  );
}

function Grid({ isPortrait, children }: { readonly isPortrait: boolean; readonly children: ReactNode }) {
  return (
    <ul
      className={classNames(
        "grid gap-4",
        isPortrait
          ? "grid-cols-[repeat(auto-fill,minmax(150px,1fr))]"
          : "grid-cols-[repeat(auto-fill,minmax(260px,1fr))]",
      )}
    >
      {children}
    </ul>
  );
}

interface MessageProps {
  readonly title: string;
  readonly detail?: string;
  readonly children?: ReactNode;
}

function Message({ title, detail, children }: MessageProps) {
  return (
    <div className="grid min-h-75 flex-1 place-content-center justify-items-center rounded-xl border border-dashed p-8 text-center">
      <h3 className="font-semibold">{title}</h3>
      {detail && <p className="mt-1 max-w-100 text-balance text-ink-secondary">{detail}</p>}
      {children && <div className="mt-4 flex flex-col items-center">{children}</div>}
    </div>
  );
}
