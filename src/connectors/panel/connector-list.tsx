import { type ReactNode, useRef, useState } from "react";
import type { ConnectorCatalogCard } from "@/lib/connectors/connector-state";
import { translate } from "@/lib/language/translate";
import { useObservable } from "@/lib/observable/observable";
import { Banner, Button, LoadError, LoadingRows } from "@/ui";
import { isInUse } from "../merge-services";
import type { BotConnections, BotConnectionsState } from "./bot-connections";
import { ConnectorRow } from "./connector-row";
import { connectorsEmptyState } from "./connector-texts";

/** The catalogue has hundreds of services, so rows are rendered in batches as the user scrolls. */
const BATCH_SIZE = 30;

/** "marketplace" lists all services, "connected" those in use. */
export type ConnectorView = "marketplace" | "connected";

export interface ConnectorListProps {
  readonly connections: BotConnections;
  readonly view: ConnectorView;
  readonly search: string;
  /** Whether something else on the page matches the search. An empty list then shows no text. */
  readonly hasOtherMatch: boolean;
}

export function ConnectorList({ connections, view, search, hasOtherMatch }: ConnectorListProps) {
  const state = useObservable(connections.state);
  const { catalog, catalogError, services, check } = state;
  if (!catalog) {
    if (catalogError) return <LoadError reason={catalogError} onRetry={() => connections.refreshConnected(true)} />;
    return <LoadingRows count={6} label={translate("connectors.loadingCatalog")} />;
  }
  // A catalogue that could not be loaded is empty.
  if (catalog.cards.length === 0 && catalog.configured && view === "marketplace") {
    return (
      <Banner
        action={
          <Button busy={state.isRefreshing} onClick={() => connections.refreshConnected(true)}>
            {translate("connectors.card.tryAgain")}
          </Button>
        }
      >
        {translate("connectors.notConfigured")}
      </Banner>
    );
  }
  const cards = catalog.cards.filter((card) => {
    const service = services[card.slug];
    return matchesSearch(card, search) && (view === "marketplace" || (service && isInUse(service)));
  });
  if (cards.length === 0 && view === "marketplace" && catalog.isPartial && state.finishedSearch !== search) {
    return <LoadingRows count={1} label={translate("connectors.loadingCatalog")} />;
  }
  if (cards.length === 0) {
    return hasOtherMatch ? null : <EmptyList connections={connections} state={state} view={view} search={search} />;
  }
  const heading = view === "connected" ? "yours" : search ? "results" : "available";
  return (
    <section>
      <h3 className="mb-1 font-medium text-ink-secondary">{translate(`connectors.section.${heading}`)}</h3>
      <Batches key={`${view} ${search}`} length={cards.length}>
        {(count) => (
          <ul className="grid grid-cols-1 gap-x-8 md:grid-cols-2">
            {cards.slice(0, count).map((card) => (
              <ConnectorRow
                key={card.slug}
                card={card}
                state={services[card.slug]}
                check={check}
                isConfigured={catalog.configured}
                mode={catalog.mode}
                isBusy={state.busySlug === card.slug}
                canContinue={card.slug in state.continueAddresses}
                label={state.labelForm?.slug === card.slug ? state.labelForm.label : undefined}
                connections={connections}
              />
            ))}
          </ul>
        )}
      </Batches>
    </section>
  );
}

function matchesSearch({ label, slug, blurb }: ConnectorCatalogCard, search: string): boolean {
  return `${label} ${slug} ${blurb}`.toLowerCase().includes(search.toLowerCase());
}

interface BatchesProps {
  readonly length: number;
  readonly children: (count: number) => ReactNode;
}

/** Renders the first items of a list, and more whenever its end comes near the visible area. */
function Batches({ length, children }: BatchesProps) {
  const [count, setCount] = useState(BATCH_SIZE);
  const observer = useRef<IntersectionObserver>(undefined);
  function watchEnd(end: HTMLElement | null) {
    observer.current?.disconnect();
    if (!end) return;
    observer.current = new IntersectionObserver(
      (entries) => entries.some(({ isIntersecting }) => isIntersecting) && setCount(count + BATCH_SIZE),
      { scrollMargin: "400px" },
    );
    observer.current.observe(end);
  }
  return (
    <>
      {children(count)}
      {count < length && <div key={count} ref={watchEnd} className="h-px" />}
    </>
  );
}

interface EmptyListProps {
  readonly connections: BotConnections;
  readonly state: BotConnectionsState;
  readonly view: ConnectorView;
  readonly search: string;
}

function EmptyList({ connections, state: { check, isRefreshing }, view, search }: EmptyListProps) {
  const isConnectedView = view === "connected" && (search === "" || check !== "ready");
  const { title, description } = isConnectedView
    ? connectorsEmptyState(check)
    : { title: translate("connectors.noAppsFound"), description: translate("connectors.tryDifferentSearch") };
  return (
    <div className="flex flex-col items-center gap-1 py-12 text-center">
      <h3 className="font-medium">{title}</h3>
      <p className="text-ink-secondary">{description}</p>
      {isConnectedView && check === "error" && (
        <Button className="mt-2" disabled={isRefreshing} onClick={() => connections.refreshConnected(true)}>
          {translate("connectors.action.retry")}
        </Button>
      )}
    </div>
  );
}
