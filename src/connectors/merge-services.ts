import type { ConnectedServices, ConnectorState } from "@/lib/connectors/connector-state";

/** A counter for each slug; a missing one counts as 0. */
export type SlugCounts = Readonly<Record<string, number>>;

/**
 * The number of times that the user has changed each service, now and when a request was sent. A response must not
 * overwrite a service that was changed after the request.
 */
export interface ChangeCounts {
  readonly now: SlugCounts;
  readonly atRequest: SlugCounts;
}

const NOT_CONNECTED: ConnectorState = { connected: false, pending: false, status: "not_connected", accounts: [] };

/** The state of a service right after an account was disconnected. */
export function withoutAccount({ connected, accounts = [], ...state }: ConnectorState, id: string): ConnectorState {
  const others = accounts.filter((account) => account.id !== id);
  return others.length > 0 ? { ...state, connected, accounts: others } : NOT_CONNECTED;
}

export function applyFreshStatuses(
  current: ConnectedServices,
  fetched: ConnectedServices,
  changes: ChangeCounts,
): ConnectedServices {
  const valid = Object.entries(fetched).filter(([slug]) => !hasChanged(slug, changes));
  return { ...current, ...Object.fromEntries(valid) };
}

/**
 * Merges a complete list of services. If the list is authoritative, a connected service that is missing from it is no
 * longer connected.
 */
export function mergeConnectedList(
  current: ConnectedServices,
  fetched: ConnectedServices,
  changes: ChangeCounts,
  authoritative: boolean,
): ConnectedServices {
  if (!authoritative) return applyFreshStatuses(current, fetched, changes);
  const gone = Object.entries(current).filter(
    ([slug, state]) => !Object.hasOwn(fetched, slug) && isInUse(state) && !hasChanged(slug, changes),
  );
  const cleared = { ...current, ...Object.fromEntries(gone.map(([slug]) => [slug, NOT_CONNECTED])) };
  return applyFreshStatuses(cleared, fetched, changes);
}

/** Drops the states of services for which a newer request was sent. */
export function latestAnswers(
  fetched: ConnectedServices,
  latest: SlugCounts,
  ofRequest: SlugCounts,
): ConnectedServices {
  return Object.fromEntries(
    Object.entries(fetched).filter(([slug]) => countOf(latest, slug) === countOf(ofRequest, slug)),
  );
}

export function hasChanged(slug: string, { now, atRequest }: ChangeCounts): boolean {
  return countOf(now, slug) !== countOf(atRequest, slug);
}

/** Whether the service is connected or has an account. */
export function isInUse({ connected, accounts = [] }: ConnectorState): boolean {
  return connected || accounts.length > 0;
}

/** Whether the last connection attempt failed. */
export function hasFailed({ status = "" }: ConnectorState): boolean {
  return ["expired", "failed"].includes(status.toLowerCase());
}

/** Whether nothing remains to be done in the browser. */
export function isSettled({ connected, pending }: ConnectorState): boolean {
  return connected && !pending;
}

function countOf(counts: SlugCounts, slug: string): number {
  return counts[slug] ?? 0;
}
