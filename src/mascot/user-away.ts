/**
 * The time without any input after which the user counts as away. Users who are only reading do not need animated faces
 * either.
 */
const AWAY_AFTER_MS = 8_000;

const INPUTS = ["pointermove", "pointerdown", "wheel", "keydown", "focus"];

const returnListeners = new Set<() => void>();
let lastInputAt = performance.now();

export function isUserAway(): boolean {
  return performance.now() - lastInputAt > AWAY_AFTER_MS;
}

/** Calls the listener at the first input after the user was away. Returns the unsubscribe function. */
export function onUserReturn(listener: () => void): () => void {
  if (returnListeners.size === 0) {
    for (const type of INPUTS) window.addEventListener(type, recordInput, { capture: true, passive: true });
  }
  returnListeners.add(listener);
  return () => {
    returnListeners.delete(listener);
    if (returnListeners.size > 0) return;
    for (const type of INPUTS) window.removeEventListener(type, recordInput, { capture: true });
  };
}

function recordInput(): void {
  const wasAway = isUserAway();
  lastInputAt = performance.now();
  if (wasAway) for (const listener of [...returnListeners]) listener();
}
