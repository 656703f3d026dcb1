import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import type { ConnectedServices, ConnectorCatalogCard, ConnectorState } from "@/lib/connectors/connector-state";
import { translate } from "@/lib/language/translate";
import { openConnectionPage } from "@/lib/links/open-connection-page";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError, showNotice } from "@/lib/notices/notices";
import { Observable } from "@/lib/observable/observable";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import {
  botIdQuery,
  cachedServices,
  cacheServices,
  fetchConnectedServices,
  lastKnownServices,
} from "../connected-services";
import {
  applyFreshStatuses,
  hasChanged,
  hasFailed,
  isSettled,
  latestAnswers,
  mergeConnectedList,
  type SlugCounts,
  withoutAccount,
} from "../merge-services";

export const STATUS_POLL_INTERVAL_MS = 5000;
const STATUS_POLL_MAX_CHECKS = 24;

/** The pages of the connections that were started, by bot and slug. The user may close the panel before they finish. */
const startedPages = new Map<string, BotConnectionsState["continueAddresses"]>();

export type ConnectionCheckState = "loading" | "ready" | "error";

interface ConnectorCatalog {
  readonly cards: readonly ConnectorCatalogCard[];
  /** Whether there are more apps, which only a search finds. */
  readonly isPartial: boolean;
  readonly source: string;
  readonly configured: boolean;
  readonly mode: string;
}

interface LabelForm {
  readonly slug: string;
  readonly label: string;
  /** The id of the connection request. It stays the same for retries, so that they do not connect a second account. */
  readonly attemptId: string;
}

export interface BotConnectionsState {
  readonly services: ConnectedServices;
  readonly check: ConnectionCheckState;
  /** Whether the last check failed, so that the services are in their last known state. */
  readonly isStale: boolean;
  readonly isRefreshing: boolean;
  /** Undefined until loaded. */
  readonly catalog: ConnectorCatalog | undefined;
  readonly catalogError: string;
  /** The last search that `findApps` has finished. */
  readonly finishedSearch: string;
  /** The web page on which the user continues each started connection, by slug. */
  readonly continueAddresses: Readonly<Record<string, string>>;
  /** The open form for a new account's label. */
  readonly labelForm: LabelForm | undefined;
  /** The service that is being connected or disconnected. */
  readonly busySlug: string | undefined;
  readonly error: string;
}

/**
 * The connected apps of one bot, while the panel shows them. The empty id represents all bots together. After the panel
 * has closed, late responses are ignored, and notices show the results of the user's own operations.
 */
export class BotConnections {
  readonly state: Observable<BotConnectionsState>;
  readonly #botId: string;
  readonly #polls = new Map<string, () => void>();
  /** The number of times that the user has started to connect or disconnect an account, by slug. */
  #changes: SlugCounts = {};
  /** The number of status requests that included each slug. */
  #statusRequests: SlugCounts = {};
  #isStopped = false;

  constructor(botId: string) {
    this.#botId = botId;
    const known = cachedServices(botId);
    this.state = new Observable<BotConnectionsState>({
      services: known?.services ?? lastKnownServices(botId),
      check: known ? "ready" : "loading",
      isStale: known?.authoritative === false,
      isRefreshing: false,
      catalog: undefined,
      catalogError: "",
      finishedSearch: "",
      continueAddresses: startedPages.get(botId) ?? {},
      labelForm: undefined,
      busySlug: undefined,
      error: "",
    });
  }

  /** Loads everything. Returns the function to call when the panel closes. */
  readonly start = (): (() => void) => {
    this.#isStopped = false;
    void this.refreshConnected().then(() => this.#followPendingConnections());
    void this.#loadCatalog();
    // Poll again when the user returns from the app's page. The polling may have ended before the user was done there.
    const followPending = () => this.#followPendingConnections();
    window.addEventListener("focus", followPending);
    return () => {
      window.removeEventListener("focus", followPending);
      this.#isStopped = true;
      for (const stop of this.#polls.values()) stop();
      this.#polls.clear();
    };
  };

  /** Loads what is connected; with `force`, even if that was done a moment ago. */
  async refreshConnected(force = false): Promise<void> {
    if (force && !this.state.get().catalog?.cards.length) void this.#loadCatalog(); // the first load may have failed
    const isFirst = !cachedServices(this.#botId);
    const atRequest = this.#changes;
    this.#updateState({ isRefreshing: true, error: "", ...(isFirst && { check: "loading" }) });
    const { services: answer, authoritative } = await fetchConnectedServices(force, this.#botId);
    const changes = { now: this.#changes, atRequest };
    const services = mergeConnectedList(this.state.get().services, answer, changes, authoritative);
    const isKnown = authoritative || !isFirst || Object.keys(services).length > 0;
    this.#updateState({
      services,
      isStale: !authoritative,
      isRefreshing: false,
      check: isKnown ? "ready" : "error",
      continueAddresses: this.#remainingAddresses(answer, atRequest),
    });
  }

  /** Adds the apps that match a search to a partial catalog. */
  async findApps(search: string, signal: AbortSignal): Promise<void> {
    const path = `/api/connectors/catalog?q=${encodeURIComponent(search)}${botIdQuery(this.#botId, "&")}`;
    try {
      const { cards = [] } = await fetchLocalApi<Partial<ConnectorCatalog>>(path, { signal });
      const { catalog } = this.state.get();
      if (signal.aborted || !catalog) return;
      const known = new Set(catalog.cards.map(({ slug }) => slug));
      const added = cards.filter(({ slug }) => !known.has(slug));
      this.#updateState({ catalog: { ...catalog, cards: [...catalog.cards, ...added] }, finishedSearch: search });
    } catch (failure) {
      if (signal.aborted) return;
      showError(reasonOf(failure));
      this.#updateState({ finishedSearch: search });
    }
  }

  readonly toggleLabelForm = (slug: string): void => {
    const isOpen = this.state.get().labelForm?.slug === slug;
    this.#updateState({ labelForm: isOpen ? undefined : emptyForm(slug) });
  };

  readonly setLabel = (label: string): void => {
    const { labelForm } = this.state.get();
    if (labelForm) this.#updateState({ labelForm: { ...labelForm, label } });
  };

  /** Starts connecting the account that the label form describes, and opens the page on which the user finishes. */
  readonly authorizeConnector = async (): Promise<void> => {
    const { slug = "", label = "", attemptId } = this.state.get().labelForm ?? {};
    const alias = label.trim();
    if (!alias) return this.#updateState({ error: translate("connectors.aliasRequired") });
    this.#changes = incrementCounts(this.#changes, [slug]);
    this.#updateState({ busySlug: slug, error: "" });
    try {
      const { url } = await fetchLocalApi<{ url: string }>(`/api/connectors/${slug}/authorize`, {
        method: "POST",
        json: { alias, ...(this.#botId && { botId: this.#botId }) },
        attemptId,
      });
      startedPages.set(this.#botId, { ...startedPages.get(this.#botId), [slug]: url });
      if (this.#isStopped) return this.#offerPage(url);
      const previous = this.state.get().services[slug];
      const started: ConnectorState = {
        ...previous,
        connected: previous?.connected ?? false,
        pending: true,
        status: "INITIATED",
      };
      this.#updateState({
        services: { ...this.state.get().services, [slug]: started },
        continueAddresses: { ...this.state.get().continueAddresses, [slug]: url },
        labelForm: undefined,
      });
      this.#startStatusPolling(slug);
      await this.#openPage(url);
    } catch (failure) {
      const reason = reasonOf(failure);
      const needsLabel = isAliasNeededError(reason);
      this.#reportIfStopped(failure);
      this.#updateState({
        error: needsLabel ? translate("connectors.aliasNeeded") : reason,
        ...(needsLabel && { labelForm: emptyForm(slug) }),
      });
      if (needsLabel) void this.#checkServices([slug]);
    } finally {
      this.#updateState({ busySlug: undefined });
    }
  };

  /** Opens a started connection's page again, or checks its status if the page is not known. */
  readonly continueConnecting = async (slug: string): Promise<void> => {
    this.#updateState({ error: "" });
    const address = this.state.get().continueAddresses[slug];
    if (address) return this.#openPage(address).catch((failure) => this.#updateState({ error: reasonOf(failure) }));
    this.#updateState({ labelForm: undefined });
    void this.#checkServices([slug]);
    this.#startStatusPolling(slug);
  };

  readonly disconnectAccount = async (slug: string, accountId: string): Promise<void> => {
    this.#changes = incrementCounts(this.#changes, [slug]);
    this.#updateState({ busySlug: slug, error: "" });
    try {
      const account = `/api/connectors/${slug}/accounts/${encodeURIComponent(accountId)}`;
      await fetchLocalApi(account + botIdQuery(this.#botId, "?"), { method: "DELETE" });
      const { [slug]: service, ...others } = this.state.get().services;
      if (service) this.#updateState({ services: { ...others, [slug]: withoutAccount(service, accountId) } });
    } catch (failure) {
      this.#reportIfStopped(failure);
      this.#updateState({ error: reasonOf(failure) });
    }
    await this.#checkServices([slug]); // also after a failure: perhaps only the response was lost
    this.#updateState({ busySlug: undefined });
  };

  async #loadCatalog(): Promise<void> {
    this.#updateState({ catalogError: "" });
    try {
      const {
        cards = [],
        isPartial = false,
        source = "curated",
        configured,
        mode = "unavailable",
        error = "",
      } = await fetchLocalApi<Partial<ConnectorCatalog> & { error?: string }>(
        `/api/connectors/catalog${botIdQuery(this.#botId, "?")}`,
      );
      const catalog = { cards, isPartial, source, configured: !!configured, mode };
      this.#updateState({ catalog, ...(error && { error }) });
    } catch (failure) {
      this.#updateState({ catalogError: reasonOf(failure) });
    }
  }

  /**
   * Loads the current state of some services. Returns none if the request fails, and omits services with a newer
   * request.
   */
  async #checkServices(slugs: readonly string[]): Promise<ConnectedServices> {
    const atRequest = this.#changes;
    this.#statusRequests = incrementCounts(this.#statusRequests, slugs);
    const ofRequest = Object.fromEntries(slugs.map((slug) => [slug, this.#statusRequests[slug] ?? 0]));
    const path = `/api/connectors?services=${slugs.join(",")}${botIdQuery(this.#botId, "&")}`;
    const response = await fetchLocalApi<{ services?: ConnectedServices }>(path).catch(
      ignored("the services stay as last known, and the next check asks again"),
    );
    const latest = latestAnswers(response?.services ?? {}, this.#statusRequests, ofRequest);
    this.#updateState({
      services: applyFreshStatuses(this.state.get().services, latest, { now: this.#changes, atRequest }),
      continueAddresses: this.#remainingAddresses(latest, atRequest),
    });
    return latest;
  }

  /** Polls the pending connections that are not being polled. */
  #followPendingConnections(): void {
    if (this.#isStopped) return;
    for (const [slug, { pending }] of Object.entries(this.state.get().services)) {
      if (pending && !this.#polls.has(slug)) this.#startStatusPolling(slug);
    }
  }

  /** Checks a started connection's status for about two minutes, or until it has succeeded or failed. */
  #startStatusPolling(slug: string): void {
    this.#stopPolling(slug);
    let checks = 0;
    const stop = pollWhileVisible(() => {
      void this.#checkServices([slug]).then(({ [slug]: answer }) => {
        checks += 1;
        const hasEnded = answer && (isSettled(answer) || hasFailed(answer));
        // The user may have started another connection of this service, which has a poll of its own.
        if ((hasEnded || checks >= STATUS_POLL_MAX_CHECKS) && this.#polls.get(slug) === stop) this.#stopPolling(slug);
      });
    }, STATUS_POLL_INTERVAL_MS);
    this.#polls.set(slug, stop);
  }

  #stopPolling(slug: string): void {
    this.#polls.get(slug)?.();
    this.#polls.delete(slug);
  }

  #reportIfStopped(failure: unknown): void {
    if (this.#isStopped) showError(failure, { title: translate("connectors.title") });
  }

  /** Offers to open the sign-in page in a notice, because the panel was closed before its address was known. */
  #offerPage(address: string): void {
    showNotice({
      title: translate("connectors.title"),
      text: translate("connectors.finishSetup"),
      action: { label: translate("connectors.action.continue"), run: () => void openConnectionPage(address) },
      shownMs: Number.POSITIVE_INFINITY,
    });
  }

  async #openPage(address: string): Promise<void> {
    if (!(await openConnectionPage(address)))
      this.#updateState({ error: translate("connectors.popupBlockedContinue") });
  }

  /** The continue addresses that are still needed, given these responses. */
  #remainingAddresses(answers: ConnectedServices, atRequest: SlugCounts): BotConnectionsState["continueAddresses"] {
    const changes = { now: this.#changes, atRequest };
    const isDone = (slug: string) => {
      const answer = answers[slug];
      return answer && isSettled(answer) && !hasChanged(slug, changes);
    };
    return Object.fromEntries(Object.entries(this.state.get().continueAddresses).filter(([slug]) => !isDone(slug)));
  }

  /**
   * Updates the state and the shared cache, so that other screens also show connections that have just been started.
   */
  #updateState(changes: Partial<BotConnectionsState>): void {
    if (this.#isStopped) return;
    const before = this.state.get();
    const next = reuseUnchanged(before, { ...before, ...changes });
    if (next === before) return;
    const { services, isStale, check } = next;
    if (check === "ready" && (services !== before.services || isStale !== before.isStale)) {
      cacheServices(this.#botId, { services, authoritative: !isStale });
    }
    this.state.change(next);
  }
}

function emptyForm(slug: string): LabelForm {
  return { slug, label: "", attemptId: crypto.randomUUID() };
}

/** Whether the platform refused a second account of an app because it had no label. */
function isAliasNeededError(reason: string): boolean {
  return /account alias.*existing connection.*not replaced/is.test(reason);
}

function incrementCounts(counts: SlugCounts, slugs: readonly string[]): SlugCounts {
  return { ...counts, ...Object.fromEntries(slugs.map((slug) => [slug, (counts[slug] ?? 0) + 1])) };
}
