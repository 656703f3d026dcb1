import { isRecord } from "@shared/values/is-record";
import { type ConnectedServices, type ConnectorState, parseConnectorState } from "@/lib/connectors/connector-state";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { readStored, writeStored } from "@/lib/storage/stored";

export const CONNECTED_SERVICES_TTL_MS = 30_000;

const CONNECTED_APPS_KEY = "vym-connected-apps";

export interface ServicesAnswer {
  readonly services: ConnectedServices;
  /** False if the check failed, so that `services` holds the last known state. */
  readonly authoritative: boolean;
}

interface CachedServices extends ServicesAnswer {
  readonly at: number;
}

/** The last known services of each bot. The empty id stands for all bots together. */
const cache = new Map<string, CachedServices>();
const inFlight = new Map<string, Promise<ServicesAnswer>>();

/**
 * Loads which services are connected to a bot, or to any bot. Reuses a recent response unless `force` is set or a
 * connection was pending, which the user may have finished since. Always reuses a pending request. Never rejects.
 */
export function fetchConnectedServices(force = false, botId = ""): Promise<ServicesAnswer> {
  const known = cache.get(botId);
  const isRecent = known && Date.now() - known.at < CONNECTED_SERVICES_TTL_MS;
  if (!force && isRecent && !Object.values(known.services).some(({ pending }) => pending))
    return Promise.resolve(known);
  const request = inFlight.get(botId) ?? requestServices(botId).finally(() => inFlight.delete(botId));
  inFlight.set(botId, request);
  return request;
}

export function cachedServices(botId: string): ServicesAnswer | undefined {
  return cache.get(botId);
}

export function cacheServices(botId: string, answer: ServicesAnswer): void {
  cache.set(botId, { ...answer, at: Date.now() });
  if (botId) cache.delete(""); // the cached list of all bots may be older than this response
}

/** The last known services of a bot. For the empty id, those of all bots, which are stored across restarts. */
export function lastKnownServices(botId: string): ConnectedServices {
  return (botId ? cache.get(botId)?.services : readStoredConnectedApps()?.services) ?? {};
}

/** The query parameter that limits a connectors request to one bot; empty without one. */
export function botIdQuery(botId: string, separator: "?" | "&"): string {
  return botId && `${separator}botId=${encodeURIComponent(botId)}`;
}

interface StoredApps {
  readonly at: number;
  readonly services: ConnectedServices;
}

/** Returns undefined if any part of the stored copy is invalid. */
export function readStoredConnectedApps(): StoredApps | undefined {
  return readStored<StoredApps | undefined>(CONNECTED_APPS_KEY, parseStoredApps, undefined);
}

export function writeStoredConnectedApps(services: ConnectedServices, at: number): void {
  writeStored(CONNECTED_APPS_KEY, { at, services });
}

async function requestServices(botId: string): Promise<ServicesAnswer> {
  const known = cache.get(botId);
  try {
    const { services = {}, credentialStore } = await fetchLocalApi<{
      services?: ConnectedServices;
      credentialStore?: string;
    }>(`/api/connectors/connected${botIdQuery(botId, "?")}`);
    if (credentialStore !== "unavailable") {
      const answer = { services, authoritative: true };
      // Anything that was cached meanwhile is newer, such as a connection that the user has just started.
      if (cache.get(botId) === known) cacheServices(botId, answer);
      if (!botId) writeStoredConnectedApps(services, Date.now());
      return answer;
    }
  } catch {
    // Keep the last known services.
  }
  return { services: lastKnownServices(botId), authoritative: false };
}

function parseStoredApps(stored: unknown): StoredApps | undefined {
  if (!isRecord(stored) || !isRecord(stored.services)) return undefined;
  const services: Record<string, ConnectorState> = {};
  for (const [slug, value] of Object.entries(stored.services)) {
    const state = parseConnectorState(value);
    if (!state) return undefined;
    services[slug] = state;
  }
  return { at: typeof stored.at === "number" ? stored.at : 0, services };
}
