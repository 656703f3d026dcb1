interface PointerGesture {
  readonly onMove: (event: PointerEvent) => void;
  readonly onRelease: (event: PointerEvent) => void;
  /** The browser took over the pointer, for example to scroll. */
  readonly onCancel: () => void;
}

/** Follows the pressed pointer anywhere in the window until it is released. */
export function followPointer({ onMove, onRelease, onCancel }: PointerGesture): void {
  const gesture = new AbortController();
  const { signal } = gesture;
  window.addEventListener("pointermove", onMove, { signal });
  window.addEventListener(
    "pointerup",
    (event) => {
      gesture.abort();
      onRelease(event);
    },
    { signal },
  );
  window.addEventListener(
    "pointercancel",
    () => {
      gesture.abort();
      onCancel();
    },
    { signal },
  );
}
