/**
 * The maximum number of WebGL contexts. Browsers allow about 16 per page, and remove the oldest one when more are
 * created.
 */
const MAX_CONTEXTS = 12;

const holders = new Set<() => void>();
const waiting = new Set<() => void>();

/**
 * Calls `onGranted` as soon as another context may be created. The returned function releases the slot or cancels the
 * request.
 */
export function requestContextSlot(onGranted: () => void): () => void {
  waiting.add(onGranted);
  grantFreeSlots();
  return () => {
    waiting.delete(onGranted);
    holders.delete(onGranted);
    // Defer this, so that shaders that leave the view at the same time do not pass their slots to each other first.
    queueMicrotask(grantFreeSlots);
  };
}

function grantFreeSlots(): void {
  for (const onGranted of waiting) {
    if (holders.size >= MAX_CONTEXTS) return;
    waiting.delete(onGranted);
    holders.add(onGranted);
    onGranted();
  }
}
