import { RefreshCw, X } from "lucide-react";
import { Suspense, useDeferredValue, useEffect, useMemo, useState } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { useObservable } from "@/lib/observable/observable";
import type { Bot } from "@/lib/records/bot";
import { useAppStore, useDispatch } from "@/store";
import { Banner, Button, IconButton, SearchField, SegmentedControl, SelectField, TextLink } from "@/ui";
import { ModalLayer } from "@/ui/modal-layer";
import { ImageServiceCard } from "../image-service/image-service-card";
import { isInUse } from "../merge-services";
import { BotConnections, type BotConnectionsState } from "./bot-connections";
import { ConnectorList, type ConnectorView } from "./connector-list";
import { connectorMcpBots } from "./connector-mcp-bots";

const McpServersPanel = lazy(async () => ({
  default: (await import("../mcp-servers/mcp-servers-panel")).McpServersPanel,
}));

const SEARCH_DELAY_MS = 250;

/** The dialog in which the user connects external apps to a bot. A second view lists the user's MCP servers. */
export function ConnectorsPanel() {
  const dispatch = useDispatch();
  const isAppsSurface = useAppStore(({ pluginsSurface }) => pluginsSurface === "apps");
  const selectedId = useAppStore((state) => state.selectedId);
  const bots = useAppStore((state) => state.bots.filter(({ hidden }) => !hidden));
  const [chosenId, setChosenId] = useState(selectedId);
  const bot = bots.find(({ id }) => id === chosenId) ?? bots[0];
  const botId = bot?.id ?? "";
  const connections = useMemo(() => new BotConnections(botId), [botId]);
  useEffect(() => (isAppsSurface ? connections.start() : undefined), [connections, isAppsSurface]);
  const state = useObservable(connections.state);
  const close = () => dispatch({ type: "togglePlugins", open: false });
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label={translate("connectors.title")}
      data-tour="apps-panel"
      onClose={close}
      focus={(panel) => panel.querySelector("input")}
      backdropClassName="items-center justify-center sm:p-6"
      className="flex size-full flex-col overflow-hidden bg-card pt-[env(safe-area-inset-top)] shadow-lg transition-[opacity,translate] duration-fold starting:translate-y-2 starting:opacity-0 sm:max-h-170 sm:max-w-215 sm:rounded-xl"
    >
      <header className="flex items-start gap-1 pt-5 pr-4 pl-6 phone:pr-2 phone:pl-4">
        <div className="min-w-0 flex-1">
          <h2 className="font-semibold text-xl">{translate("connectors.title")}</h2>
          <p className="mt-1 text-ink-secondary">
            {translate(isAppsSurface ? "connectors.projectHint" : "connectors.subtitle")}
          </p>
        </div>
        {isAppsSurface && (
          <IconButton
            icon={<RefreshCw />}
            label={translate("connectors.refreshTitle")}
            busy={state.isRefreshing}
            onClick={() => connections.refreshConnected(true)}
          />
        )}
        <IconButton icon={<X />} label={translate("connectors.closeAria")} data-tour="apps-close" onClick={close} />
      </header>
      {!isAppsSurface && <AppsTab />}
      {isAppsSurface ? (
        <AppsSurface
          connections={connections}
          state={state}
          bots={bots}
          bot={bot}
          onBotChange={setChosenId}
          onClose={close}
        />
      ) : (
        <Suspense>
          <McpServersPanel />
        </Suspense>
      )}
    </ModalLayer>
  );
}

/**
 * The tab that leads from the MCP servers to the connected apps. The MCP servers have no tab, because nothing in the
 * app opens them.
 */
function AppsTab() {
  const dispatch = useDispatch();
  return (
    <div role="tablist" aria-label={translate("connectors.typeAria")} className="flex border-b px-6 pt-3 phone:px-4">
      <button
        type="button"
        role="tab"
        aria-selected={false}
        className="pb-2 font-medium text-ink-secondary transition-colors hover:text-ink"
        onClick={() => dispatch({ type: "togglePlugins", open: true, surface: "apps" })}
      >
        {translate("connectors.tab.apps")}
      </button>
    </div>
  );
}

interface AppsSurfaceProps {
  readonly connections: BotConnections;
  readonly state: BotConnectionsState;
  readonly bots: readonly Bot[];
  /** The bot whose apps are shown; undefined if there is none. */
  readonly bot: Bot | undefined;
  readonly onBotChange: (id: string) => void;
  readonly onClose: () => void;
}

function AppsSurface({ connections, state, bots, bot, onBotChange, onClose }: AppsSurfaceProps) {
  const [view, setView] = useState<ConnectorView>("marketplace");
  const [search, setSearch] = useState("");
  // Typing stays fast while hundreds of services are filtered.
  const shownSearch = useDeferredValue(search).trim();
  const isPartial = state.catalog?.isPartial ?? false;
  useEffect(() => {
    if (!isPartial || !shownSearch) return undefined;
    const request = new AbortController();
    const timer = setTimeout(() => void connections.findApps(shownSearch, request.signal), SEARCH_DELAY_MS);
    return () => {
      clearTimeout(timer);
      request.abort();
    };
  }, [connections, isPartial, shownSearch]);
  const [isImageServiceShown, setImageServiceShown] = useState(false);
  const inUse = Object.values(state.services).filter(isInUse).length;
  const botId = bot?.id ?? "";
  return (
    <>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 px-6 pt-4 phone:px-4">
        <SegmentedControl
          label={translate("connectors.viewAria")}
          options={[
            { value: "marketplace", label: translate("connectors.tab.marketplace") },
            { value: "connected", label: `${translate("connectors.tab.connected")}${inUse > 0 ? ` ${inUse}` : ""}` },
          ]}
          value={view}
          onChange={setView}
        />
        {bot && (
          <div className="flex min-w-0 items-center gap-2 phone:w-full">
            <span aria-hidden="true" className="text-ink-secondary">
              {translate("connectors.project")}
            </span>
            <SelectField
              label={translate("connectors.projectAria")}
              className="max-w-44 phone:max-w-none phone:flex-1"
              disabled={state.busySlug !== undefined}
              value={botId}
              onChange={({ target }) => onBotChange(target.value)}
            >
              {bots.map(({ id, name }) => (
                <option key={id} value={id}>
                  {name}
                </option>
              ))}
            </SelectField>
          </div>
        )}
        <SearchField
          label={translate("connectors.searchPlaceholder")}
          placeholder={translate("connectors.searchPlaceholder")}
          className="min-w-48 flex-1"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
      </div>
      {state.error && (
        <div className="px-6 pt-3 phone:px-4">
          <Banner>{state.error}</Banner>
        </div>
      )}
      <div className="min-h-0 flex-1 space-y-5 overflow-y-auto px-6 pt-4 pb-[calc(1.5rem+env(safe-area-inset-bottom))] phone:px-4">
        <div className="space-y-2 empty:hidden">
          <Notices state={state} onClose={onClose} />
        </div>
        <ImageServiceCard
          botId={botId}
          botName={bot?.name ?? ""}
          search={shownSearch}
          connectedOnly={view === "connected"}
          onShownChange={setImageServiceShown}
        />
        <ConnectorList
          key={botId}
          connections={connections}
          view={view}
          search={shownSearch}
          hasOtherMatch={isImageServiceShown}
        />
      </div>
    </>
  );
}

interface NoticesProps {
  readonly state: BotConnectionsState;
  readonly onClose: () => void;
}

function Notices({ state, onClose }: NoticesProps) {
  const dispatch = useDispatch();
  const { catalog, check, isStale, services } = state;
  const isRemote = isRemoteClient();
  const excluded = useAppStore(({ bots, instances }) => connectorMcpBots(bots, instances));
  const hasUsableApps =
    catalog?.configured && check === "ready" && !isStale && Object.values(services).some(({ connected }) => connected);
  function openSettings() {
    onClose();
    dispatch({ type: "toggleAppSettings", open: true });
  }
  return (
    <>
      {isStale && check !== "error" && <Banner tone="warning">{translate("connectors.stale")}</Banner>}
      {catalog && !catalog.configured && !isStale && (
        <Banner
          tone="warning"
          action={!isRemote && <Button onClick={openSettings}>{translate("connectors.openSettings")}</Button>}
        >
          {translate("connectors.notConfigured")}
        </Banner>
      )}
      {hasUsableApps && excluded.length > 0 && (
        <Banner tone="accent">
          <strong className="font-medium">{translate("connectors.perBot.title")}</strong>{" "}
          {translate("connectors.perBot.body")}
          <span className="mt-2 flex flex-wrap gap-2 [--color-raised:var(--color-card)]">
            {excluded.map(({ id, name }) => (
              <Button key={id} onClick={() => dispatch({ type: "updateBot", botId: id, patch: { composio: true } })}>
                {translate("connectors.perBot.allow", { name })}
              </Button>
            ))}
          </span>
        </Banner>
      )}
      {catalog?.configured && !isRemote && catalog.source === "curated" && catalog.mode === "self-hosted" && (
        <p className="text-ink-secondary">
          {translate("connectors.featuredBefore")}{" "}
          <TextLink onClick={openSettings}>{translate("connectors.updateKey")}</TextLink>{" "}
          {translate("connectors.featuredAfter")}
        </p>
      )}
    </>
  );
}
