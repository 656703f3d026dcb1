/** A value that is told to the screens no faster than they can be drawn. */
export interface DrawnValue<Value> {
  /** With everything that has happened. */
  current(): Value;
  /** What the screens show. */
  drawn(): Value;
  /** What a person did is drawn at once, with all that waits. What came by itself waits for the next frame. */
  change(value: Value, isAwaited: boolean): void;
  subscribe(listener: () => void): () => void;
}

/** A hidden page draws no frames, yet must not fall behind. */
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
