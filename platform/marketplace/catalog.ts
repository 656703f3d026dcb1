import { reasonOf } from "@shared/errors/reason";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import type { Platform } from "../platform";
import { sha256 } from "../records/sha256";
import { readStart } from "../server/read-start";
import { parseRegistry, type RegistryItem } from "./registry";
import { BUILT_IN, FEATURED, type ShippedRegistry } from "./shipped-registries";

const REGISTRY_LENGTH_MAX = 10_000_000;
/** The maximum number of registries per account, because all of them stay in memory. */
const SOURCES_MAX = 50;
const FETCH_TIMEOUT_MS = 30_000;
/**
 * How long the content of an http registry is cached. A registry that failed to load is retried after the same time.
 */
const RELOAD_AFTER_MS = 5 * 60_000;

const sourceSchema = z.object({
  /**
   * The owner of the account that added the registry. Missing in records of earlier versions, which had one list for
   * all accounts.
   */
  ownerId: z.string().optional(),
  address: z.string(),
  label: z.string(),
  addedAt: z.string(),
});

/** A marketplace item and its registry. */
export interface CatalogItem extends RegistryItem {
  /** The registry's id and the item's name, such as "essentials/weekly-review". */
  readonly id: string;
  readonly sourceId: string;
  readonly sourceLabel: string;
}

interface CatalogSource {
  readonly id: string;
  readonly label: string;
  readonly items: readonly CatalogItem[];
}

/** The items of all registries that an account has enabled. Registries load in the background. */
export interface Catalog {
  sources(): readonly CatalogSource[];
  /** Returns the number of registries that have not loaded yet. */
  countPending(): number;
  find(itemId: string): CatalogItem | undefined;
  /** Returns the item and all its dependencies without duplicates, dependencies first. */
  withDependencies(item: CatalogItem): readonly CatalogItem[];
  isSwitchedOn(address: string): boolean;
  /** Whether the address can belong to a registry. */
  isRegistryAddress(address: string): boolean;
  /** Enables a registry. Returns false if the account already has too many. */
  switchOn(address: string, label: string): boolean;
}

type Source = Pick<ShippedRegistry, "address" | "label">;

interface LoadState {
  readonly items: readonly Omit<CatalogItem, "sourceLabel">[];
  readonly hasLoaded: boolean;
  readonly isLoading: boolean;
  readonly checkedAt: number;
}

const NOT_LOADED: LoadState = { items: [], hasLoaded: false, isLoading: false, checkedAt: Number.NEGATIVE_INFINITY };

/**
 * Returns a function that opens the catalogue of an account, given its owner. Accounts do not see each other's
 * registries.
 */
export function openCatalogs({ records }: Pick<Platform, "records">): (ownerId: string) => Catalog {
  const added = records("marketplace-sources", sourceSchema);
  const states = new Map<string, LoadState>();

  // Load registries on this disk right away, so that clients need not wait for them.
  for (const { address } of [BUILT_IN, ...added.values()]) if (findShipped(address)) loadIfDue(address);
  return (ownerId) => {
    const catalog: Catalog = {
      sources: () =>
        listSources(ownerId).map(({ address, label }) => {
          loadIfDue(address);
          const items = stateOf(address).items.map((item) => ({ ...item, sourceLabel: label }));
          return { id: idOf(address), label, items };
        }),
      countPending: () => listSources(ownerId).filter(({ address }) => !stateOf(address).hasLoaded).length,
      find(itemId) {
        for (const { address, label } of listSources(ownerId)) {
          loadIfDue(address);
          const item = stateOf(address).items.find(({ id }) => id === itemId);
          if (item) return { ...item, sourceLabel: label };
        }
        return undefined;
      },
      withDependencies(item) {
        const items = catalog.sources().find(({ id }) => id === item.sourceId)?.items ?? [];
        const byName = new Map(items.map((one) => [one.name, one]));
        const found = new Set<CatalogItem>();
        const visited = new Set([item.id]);
        // Avoid recursion: a registry could define a dependency chain that exceeds the call stack.
        const path = [{ item, names: item.dependencies.values() }];
        for (let current = path.at(-1); current; current = path.at(-1)) {
          const { done, value = "" } = current.names.next();
          const dependency = byName.get(value);
          if (done) {
            found.add(current.item);
            path.pop();
          } else if (dependency && !visited.has(dependency.id)) {
            visited.add(dependency.id);
            path.push({ item: dependency, names: dependency.dependencies.values() });
          }
        }
        return [...found];
      },
      isSwitchedOn: (address) => listSources(ownerId).some((source) => source.address === address),
      isRegistryAddress: (address) => findShipped(address) !== undefined || /^https?:\/\/[^/]/.test(address),
      switchOn(address, label) {
        if (catalog.isSwitchedOn(address)) return true;
        if (listSources(ownerId).length >= SOURCES_MAX) return false;
        const source = { address, label: findShipped(address)?.label ?? (label || address) };
        added.put(`${ownerId}/${address}`, { ownerId, ...source, addedAt: new Date().toISOString() });
        loadIfDue(address);
        return true;
      },
    };
    return catalog;
  };

  function listSources(ownerId: string): readonly Source[] {
    // From the list that all accounts shared in earlier versions, keep only the registries shipped with the platform.
    const isListed = (source: z.infer<typeof sourceSchema>) =>
      source.ownerId === undefined ? findShipped(source.address) !== undefined : source.ownerId === ownerId;
    return [BUILT_IN, ...added.values().filter(isListed)];
  }

  function stateOf(address: string): LoadState {
    return states.get(address) ?? NOT_LOADED;
  }

  function loadIfDue(address: string): void {
    const state = stateOf(address);
    const isFixed = state.hasLoaded && findShipped(address) !== undefined;
    if (state.isLoading || isFixed || Date.now() - state.checkedAt < RELOAD_AFTER_MS) return;
    states.set(address, { ...state, isLoading: true });
    void load(address);
  }

  async function load(address: string): Promise<void> {
    const warn = (reason: string) => console.warn(`[platform] registry ${address}: ${reason}`);
    let { items } = stateOf(address);
    try {
      const sourceId = idOf(address);
      const registry = findShipped(address)?.registry ?? (await fetchRegistry(address));
      items = parseRegistry(registry, warn).map((item) => ({
        ...item,
        id: `${sourceId}/${item.name}`,
        sourceId,
      }));
    } catch (error) {
      warn(`could not be loaded: ${reasonOf(error)}`);
    }
    // Treat an unreachable registry as loaded; otherwise clients would wait for it forever.
    states.set(address, { items, hasLoaded: true, isLoading: false, checkedAt: Date.now() });
  }
}

function findShipped(address: string): ShippedRegistry | undefined {
  return [BUILT_IN, ...FEATURED].find((shipped) => shipped.address === address);
}

/**
 * Returns the id of a registry, which is used in paths: the last segment of a shipped registry's address, or a hash of
 * any other address.
 */
function idOf(address: string): string {
  return findShipped(address) ? (address.split("/").at(-1) ?? address) : sha256(address).slice(0, 12);
}

async function fetchRegistry(address: string): Promise<unknown> {
  const url = address.endsWith(".json") ? address : `${address.replace(/\/+$/, "")}/registry.json`;
  const response = await fetch(url, { signal: AbortSignal.timeout(FETCH_TIMEOUT_MS) });
  if (!response.ok) throw new Error(`it answered ${response.status}`);
  return tryParseJson(await readStart(response, REGISTRY_LENGTH_MAX));
}
