/** A browser keeps about 16 WebGL contexts, and takes the oldest away when a page asks for more. */
const MAX_CONTEXTS = 12;

const holders = new Set<() => void>();
const waiting = new Set<() => void>();

/** Calls `onGranted` once one more context may be created. The returned function gives the slot back or stops waiting. */
export function requestContextSlot(onGranted: () => void): () => void {
  waiting.add(onGranted);
  grantFreeSlots();
  return () => {
    waiting.delete(onGranted);
    holders.delete(onGranted);
    // Deferred, so that shaders that leave the view together do not hand their slots to each other first.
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
