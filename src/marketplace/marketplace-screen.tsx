import { Store } from "lucide-react";
import { useEffect, useState } from "react";
import { translate, translateCount } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useAppStore, useStore } from "@/store";
import {
  Banner,
  Button,
  CardGrid,
  EmptyPage,
  LoadingCards,
  RefreshButton,
  RefreshedContent,
  SearchField,
  SelectField,
  Spinner,
  ToolPage,
} from "@/ui";
import { AddToBotDialog, type InstallTarget } from "./add-to-bot-dialog";
import { FeaturedMarketplaces } from "./featured-marketplaces";
import { ItemCard } from "./item-card";
import { MarketplaceItemDetail } from "./item-detail";
import { itemTitle, type MarketplaceItem } from "./marketplace-item";
import type { ItemFilter } from "./read-items";
import { type Marketplace, useMarketplace } from "./use-marketplace";

const SEARCH_DELAY_MS = 250;
const INSTALL_TIMEOUT_MS = { bot: 95_000, new: 300_000 };

interface Installed {
  readonly botId: string;
  readonly threadId: string;
}

/** The catalogue of skills and project templates that the user can add to a bot. */
export function MarketplaceScreen({ onBack }: { readonly onBack: () => void }) {
  const { selectThread } = useStore();
  const selectedId = useAppStore((state) => state.selectedId);
  const [search, setSearch] = useState("");
  const [source, setSource] = useState("");
  const filter: ItemFilter = { query: useSettledSearch(search), source };
  const marketplace = useMarketplace(filter);
  const [shownItem, setShownItem] = useState<MarketplaceItem>();
  const [itemToAdd, setItemToAdd] = useState<MarketplaceItem>();
  const adding = useAction<Installed>({
    title: itemToAdd && translate("marketplace.addNamed", { name: itemTitle(itemToAdd) }),
    doneNotice: (installed) => ({
      text: translate("marketplace.added", { name: itemToAdd ? itemTitle(itemToAdd) : "" }),
      action: { label: translate("computer.open"), run: () => selectThread(installed) },
    }),
  });
  const addingId = adding.isRunning ? itemToAdd?.id : undefined;

  const { found, marketplaces, phase, loadError, isRefreshing, isLoadingPage } = marketplace;
  const isReady = phase === "ready";

  function askForBot(item: MarketplaceItem) {
    adding.clearError();
    setItemToAdd(item);
  }

  function addItem({ id, title, type }: MarketplaceItem, target: InstallTarget) {
    const bot = target.kind === "bot" ? { botId: target.botId } : { newBotName: target.name };
    const json = { id, title, type, ...bot };
    const timeoutMs = INSTALL_TIMEOUT_MS[target.kind];
    void adding.run(
      (attemptId) => fetchLocalApi("/api/marketplace/install", { method: "POST", json, timeoutMs, attemptId }),
      selectThread,
    );
  }

  return (
    <ToolPage
      title={translate("sidebar.nav.marketplace")}
      detail={isReady && found && <CatalogState found={found} />}
      description={translate("marketplace.description")}
      backLabel={translate("phone.back")}
      onBack={onBack}
      actions={
        <RefreshButton
          label={translate("marketplace.refresh")}
          busy={isRefreshing}
          disabled={phase === "loading"}
          onClick={marketplace.refresh}
        />
      }
      toolbar={
        <>
          <SearchField
            label={translate("marketplace.search")}
            placeholder={translate("marketplace.searchHint")}
            className="w-80 max-w-full phone:w-auto phone:flex-1"
            value={search}
            onChange={({ target }) => setSearch(target.value)}
          />
          {marketplaces.length > 1 && (
            <SelectField
              label={translate("marketplace.filter")}
              className="phone:max-w-36"
              value={source}
              onChange={({ target }) => setSource(target.value)}
            >
              <option value="">{translate("marketplace.all")}</option>
              {marketplaces.map(({ id, label, count }) => (
                <option key={id} value={id}>
                  {label} ({count})
                </option>
              ))}
            </SelectField>
          )}
        </>
      }
    >
      {adding.error && !itemToAdd && (
        <Banner closeLabel={translate("common.dismiss")} onClose={adding.clearError}>
          {translate("marketplace.addFailed", { reason: adding.error })}
        </Banner>
      )}
      <RefreshedContent
        state={phase}
        error={loadError}
        icon={<Store />}
        errorTitle={translate("marketplace.loadFailed")}
        onRetry={marketplace.tryAgain}
        onDismissError={marketplace.dismissLoadError}
        loading={<LoadingCards label={translate("marketplace.loading")} />}
      >
        {found && found.items.length > 0 ? (
          <CardGrid aria-label={translate("marketplace.itemList")}>
            {found.items.map((item) => (
              <ItemCard
                key={item.id}
                item={item}
                isAdding={addingId === item.id}
                onAdd={() => askForBot(item)}
                onShowDetails={() => setShownItem(item)}
              />
            ))}
          </CardGrid>
        ) : (
          <NoItems isLoading={found?.isLoading} isFiltered={filter.query !== "" || source !== ""} />
        )}
        {found?.hasMore && (
          <Button size="large" className="self-center" busy={isLoadingPage} onClick={() => void marketplace.showMore()}>
            {translate("marketplace.more", { shown: found.items.length, total: found.total })}
          </Button>
        )}
        <FeaturedMarketplaces onSwitchedOn={marketplace.refresh} />
      </RefreshedContent>
      {shownItem && (
        <MarketplaceItemDetail
          item={shownItem}
          isAdding={addingId === shownItem.id}
          onAdd={() => askForBot(shownItem)}
          onClose={() => setShownItem(undefined)}
        />
      )}
      {itemToAdd && (
        <AddToBotDialog
          item={itemToAdd}
          preferredBotId={selectedId}
          isAdding={addingId === itemToAdd.id}
          error={adding.error}
          onConfirm={(target) => addItem(itemToAdd, target)}
          onClose={() => setItemToAdd(undefined)}
        />
      )}
    </ToolPage>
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
      {total > 0 && <p>{translateCount("marketplace.items", total)}</p>}
      {isLoading && (
        <p
          role="status"
          title={translate("marketplace.pending", { count: pending })}
          className="flex items-center gap-1.5"
        >
          <Spinner />
          {translate("marketplace.stillLoading")}
        </p>
      )}
    </>
  );
}

interface NoItemsProps {
  readonly isLoading: boolean | undefined;
  readonly isFiltered: boolean;
}

function NoItems({ isLoading, isFiltered }: NoItemsProps) {
  if (isLoading) {
    return (
      <EmptyPage
        icon={<Spinner />}
        title={translate("marketplace.pendingTitle")}
        text={translate("marketplace.pendingHint")}
      />
    );
  }
  return isFiltered ? (
    <EmptyPage icon={<Store />} title={translate("marketplace.noMatch")} text={translate("marketplace.noMatchHint")} />
  ) : (
    <EmptyPage icon={<Store />} title={translate("marketplace.empty")} text={translate("marketplace.emptyHint")} />
  );
}
