import { type BakedBody, type BodyLook, bakeBody } from "./bake-body";

const CACHE_LIMIT = 91;

/** The cached bodies, with the least recently used first. */
const baked = new Map<string, BakedBody>();
const queue = new Map<string, BodyLook>();

/** Returns a body from the cache. If it is missing, queues it for baking and returns undefined. */
export function bakedBody(look: BodyLook): BakedBody | undefined {
  const key = `${look.body}|${look.color}|${look.resolution}`;
  const known = baked.get(key);
  if (!known) {
    queue.set(key, look);
    return undefined;
  }
  baked.delete(key);
  baked.set(key, known);
  return known;
}

/** Bakes queued bodies until the time budget is used up, but always at least one. */
export function bakePending(budgetMs: number): void {
  const startedAt = performance.now();
  for (const [key, look] of queue) {
    queue.delete(key);
    baked.set(key, bakeBody(look));
    const [oldest] = baked.keys();
    if (baked.size > CACHE_LIMIT && oldest !== undefined) baked.delete(oldest);
    if (performance.now() - startedAt >= budgetMs) return;
  }
}
