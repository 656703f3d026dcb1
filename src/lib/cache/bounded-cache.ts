export interface BoundedCache<Value> {
  readonly get: (key: string) => Value | undefined;
  readonly set: (key: string, value: Value) => void;
}

interface CacheLimits<Value> {
  readonly entries: number;
  /** The maximum sum of `weight` over all entries. */
  readonly totalWeight?: number;
  readonly weight?: (value: Value, key: string) => number;
}

/** Creates a least-recently-used cache. */
export function createBoundedCache<Value>(limits: CacheLimits<Value>): BoundedCache<Value> {
  const { entries: maxEntries, totalWeight: maxWeight = Number.POSITIVE_INFINITY, weight = () => 0 } = limits;
  const entries = new Map<string, Value>();
  let totalWeight = 0;

  function take(key: string): Value | undefined {
    const value = entries.get(key);
    if (value === undefined) return undefined;
    entries.delete(key);
    totalWeight -= weight(value, key);
    return value;
  }

  function put(key: string, value: Value): void {
    entries.set(key, value);
    totalWeight += weight(value, key);
  }

  return {
    get(key) {
      const value = take(key);
      if (value !== undefined) put(key, value);
      return value;
    },
    set(key, value) {
      take(key);
      if (weight(value, key) > maxWeight) return;
      put(key, value);
      for (const oldest of entries.keys()) {
        if (entries.size <= maxEntries && totalWeight <= maxWeight) break;
        take(oldest);
      }
    },
  };
}
