/** A value whose subscribers are notified at most once per animation frame, except for immediate changes. */
export interface DrawnValue<Value> {
  /** The latest value, including unpublished changes. */
  current(): Value;
  /** The value that subscribers were last notified of. */
  drawn(): Value;
  /** Sets the value. It is published now if `isImmediate` (for user actions), otherwise on the next frame. */
  change(value: Value, isAwaited: boolean): void;
  subscribe(listener: () => void): () => void;
}

/** Fallback timeout for hidden pages, which get no animation frames. */
const LONGEST_WAIT_MS = 100;

export function createDrawnValue<Value>(initial: Value): DrawnValue<Value> {
  let current = initial;
  let drawn = initial;
  let cancelDrawing: (() => void) | undefined;
  const listeners = new Set<() => void>();

  function draw(): void {
    cancelDrawing?.();
    cancelDrawing = undefined;
    if (drawn === current) return;
    drawn = current;
    for (const listener of [...listeners]) listener();
  }

  return {
    current: () => current,
    drawn: () => drawn,
    change(value, isAwaited) {
      current = value;
      if (isAwaited) draw();
      else if (drawn !== current) cancelDrawing ??= onNextFrame(draw);
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

function onNextFrame(run: () => void): () => void {
  const frame = requestAnimationFrame(run);
  const timer = setTimeout(run, LONGEST_WAIT_MS);
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
