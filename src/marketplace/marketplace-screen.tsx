import { reasonOf } from "@shared/errors/reason";
import { RefreshCw, Store } from "lucide-react";
import { useEffect, useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAppStore, useStore } from "@/store";
import {
  Banner,
  Button,
  EmptyPage,
  IconButton,
  LoadingLine,
  PageHeader,
  SearchField,
  SelectField,
  Spinner,
} from "@/ui";
import { AddToBotDialog, type InstallTarget } from "./add-to-bot-dialog";
import { FeaturedMarketplaces } from "./featured-marketplaces";
import { ItemCard } from "./item-card";
import { MarketplaceItemDetail } from "./item-detail";
import type { MarketplaceItem, MarketplaceItemData } from "./marketplace-item";
import type { ItemFilter } from "./read-items";
import { type Marketplace, useMarketplace } from "./use-marketplace";

const SEARCH_DELAY_MS = 250;
const INSTALL_TIMEOUT_MS = { bot: 95_000, new: 300_000 };

interface Detail {
  readonly item: MarketplaceItem;
  readonly data?: MarketplaceItemData;
  readonly error?: string;
}

/** The catalogue of skills and project templates that a bot can add to itself. */
export function MarketplaceScreen({ onBack }: { readonly onBack: () => void }) {
  const store = useStore();
  const selectedId = useAppStore((state) => state.selectedId);
  const [search, setSearch] = useState("");
  const [source, setSource] = useState("");
  const filter: ItemFilter = { query: useSettledSearch(search), source };
  const marketplace = useMarketplace(filter);
  const [detail, setDetail] = useState<Detail>();
  const [itemToAdd, setItemToAdd] = useState<MarketplaceItem>();
  const [addingId, setAddingId] = useState<string>();
  const [addError, setAddError] = useState<string>();

  const { found, marketplaces, phase, loadError, isRefreshing, isLoadingPage } = marketplace;
  const isReady = phase === "ready";

  async function showDetails(item: MarketplaceItem) {
    setDetail({ item });
    const path = `/api/marketplace/items/${encodeURIComponent(item.id)}`;
    const response = await fetchLocalApi<MarketplaceItemData>(path).then(
      (data) => ({ data }),
      (error: unknown) => ({ error: reasonOf(error) }),
    );
    setDetail((current) => (current?.item.id === item.id ? { item, ...response } : current));
  }

  function askForBot(item: MarketplaceItem) {
    setAddError(undefined);
    setItemToAdd(item);
  }

  async function add({ id, title, type }: MarketplaceItem, target: InstallTarget) {
    setAddingId(id);
    setAddError(undefined);
    try {
      const { botId, threadId } = await fetchLocalApi<{ botId: string; threadId: string }>("/api/marketplace/install", {
        method: "POST",
        json: { id, title, type, ...(target.kind === "bot" ? { botId: target.botId } : { newBotName: target.name }) },
        timeoutMs: INSTALL_TIMEOUT_MS[target.kind],
      });
      setItemToAdd(undefined);
      setDetail(undefined);
      // The user may have gone elsewhere meanwhile.
      if (store.state().activeView === "marketplace") {
        store.dispatch({ type: "select", id: botId });
        store.dispatch({ type: "switchTask", botId, threadId });
      }
    } catch (error) {
      setAddError(reasonOf(error));
    }
    setAddingId(undefined);
  }

  return (
    <main className="flex min-h-0 min-w-0 flex-1 flex-col bg-app">
      <PageHeader
        title={translate("sidebar.nav.marketplace")}
        detail={isReady && found && <CatalogState found={found} />}
        backLabel={translate("phone.back")}
        onBack={onBack}
      >
        <div className="flex flex-wrap items-center gap-2 pl-10 phone:pl-2">
          <p className="min-w-60 flex-1 text-ink-secondary">Skills and project templates a bot can add to itself.</p>
          <div className="flex min-w-0 flex-wrap items-center gap-2 phone:w-full">
            <SearchField
              label="Search the marketplace"
              placeholder="Search skills and projects"
              className="w-60 phone:w-auto phone:min-w-52 phone:flex-1"
              value={search}
              onChange={({ target }) => setSearch(target.value)}
            />
            {marketplaces.length > 1 && (
              <SelectField
                label="Filter by marketplace"
                className="phone:order-1 phone:w-full"
                value={source}
                onChange={({ target }) => setSource(target.value)}
              >
                <option value="">All marketplaces</option>
                {marketplaces.map(({ id, label, count }) => (
                  <option key={id} value={id}>
                    {label} ({count})
                  </option>
                ))}
              </SelectField>
            )}
            <IconButton
              size="large"
              icon={<RefreshCw />}
              label="Refresh marketplace"
              hint="Refresh"
              busy={isRefreshing}
              disabled={phase === "loading"}
              onClick={marketplace.refresh}
            />
          </div>
        </div>
      </PageHeader>
      <div className="min-h-0 flex-1 overflow-y-auto p-5 phone:p-3">
        <div className="mx-auto flex max-w-270 flex-col gap-3">
          {isReady && loadError && (
            <Banner closeLabel="Dismiss" onClose={marketplace.dismissLoadError}>
              Could not refresh: {loadError}
            </Banner>
          )}
          {addError && !itemToAdd && (
            <Banner closeLabel="Dismiss" onClose={() => setAddError(undefined)}>
              Could not add: {addError}
            </Banner>
          )}
          {isReady && found && found.items.length > 0 ? (
            <ul aria-label="Marketplace items" className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3">
              {found.items.map((item) => (
                <ItemCard
                  key={item.id}
                  item={item}
                  isAdding={addingId === item.id}
                  onAdd={() => askForBot(item)}
                  onShowDetails={() => void showDetails(item)}
                />
              ))}
            </ul>
          ) : (
            <Placeholder marketplace={marketplace} isFiltered={filter.query !== "" || source !== ""} />
          )}
          {isReady && found?.hasMore && (
            <Button
              size="large"
              className="self-center"
              busy={isLoadingPage}
              onClick={() => void marketplace.showMore()}
            >
              Show more · {found.items.length} of {found.total}
            </Button>
          )}
          {isReady && <FeaturedMarketplaces onSwitchedOn={marketplace.refresh} />}
        </div>
      </div>
      {detail && (
        <MarketplaceItemDetail
          item={detail.item}
          data={detail.data}
          error={detail.error}
          isAdding={addingId === detail.item.id}
          onAdd={() => askForBot(detail.item)}
          onClose={() => setDetail(undefined)}
        />
      )}
      {itemToAdd && (
        <AddToBotDialog
          item={itemToAdd}
          preferredBotId={selectedId}
          isAdding={addingId === itemToAdd.id}
          error={addError}
          onConfirm={(target) => void add(itemToAdd, target)}
          onClose={() => setItemToAdd(undefined)}
        />
      )}
    </main>
  );
}

/** The search text, once the user has stopped typing. */
function useSettledSearch(search: string): string {
  const [settled, setSettled] = useState("");
  useEffect(() => {
    const timer = setTimeout(() => setSettled(search.trim()), SEARCH_DELAY_MS);
    return () => clearTimeout(timer);
  }, [search]);
  return settled;
}

function CatalogState({ found: { total, isLoading, pending } }: { readonly found: NonNullable<Marketplace["found"]> }) {
  return (
    <>
      {total > 0 && (
        <p className="text-ink-secondary">
          {total} {total === 1 ? "item" : "items"}
        </p>
      )}
      {isLoading && (
        <p
          role="status"
          title={`${pending} registries still loading`}
          className="flex items-center gap-1.5 text-ink-secondary"
        >
          <Spinner />
          Still loading registries
        </p>
      )}
    </>
  );
}

interface PlaceholderProps {
  readonly marketplace: Marketplace;
  readonly isFiltered: boolean;
}

/** Shown in place of the items. */
function Placeholder({ marketplace: { phase, found, loadError, tryAgain }, isFiltered }: PlaceholderProps) {
  if (phase === "loading") {
    return <LoadingLine isCentered>Loading the marketplace…</LoadingLine>;
  }
  if (phase === "error") {
    return (
      <EmptyPage icon={<Store />} title="Couldn’t load the marketplace" text={loadError}>
        <Button size="large" onClick={tryAgain}>
          Try again
        </Button>
      </EmptyPage>
    );
  }
  if (found?.isLoading) {
    return (
      <EmptyPage
        icon={<Spinner />}
        title="Registries are still loading"
        text="Items appear as each registry answers."
      />
    );
  }
  return isFiltered ? (
    <EmptyPage
      icon={<Store />}
      title="Nothing matches"
      text="Try another search, or switch back to all marketplaces."
    />
  ) : (
    <EmptyPage
      icon={<Store />}
      title="The marketplace is empty"
      text="Switch on a featured marketplace below to fill it."
    />
  );
}
