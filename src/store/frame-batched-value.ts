/** A value whose subscribers are notified at most once per animation frame, except for immediate changes. */
export interface FrameBatchedValue<Value> {
  /** The latest value, including unpublished changes. */
  current(): Value;
  /** The value that subscribers were last notified of. */
  published(): Value;
  /** Sets the value. It is published now if `isImmediate` (for user actions), otherwise on the next frame. */
  change(value: Value, isImmediate: boolean): void;
  subscribe(listener: () => void): () => void;
}

/** Fallback timeout for hidden pages, which get no animation frames. */
const MAX_WAIT_MS = 100;

export function createFrameBatchedValue<Value>(initial: Value): FrameBatchedValue<Value> {
  let current = initial;
  let published = initial;
  let cancelPublish: (() => void) | undefined;
  const listeners = new Set<() => void>();

  function publish(): void {
    cancelPublish?.();
    cancelPublish = undefined;
    if (published === current) return;
    published = current;
    for (const listener of [...listeners]) listener();
  }

  return {
    current: () => current,
    published: () => published,
    change(value, isImmediate) {
      current = value;
      if (isImmediate) publish();
      else if (published !== current) cancelPublish ??= onNextFrame(publish);
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

function onNextFrame(run: () => void): () => void {
  const frame = requestAnimationFrame(run);
  const timer = setTimeout(run, MAX_WAIT_MS);
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
