interface PointerFollower {
  readonly onMove: (event: PointerEvent) => void;
  /**
   * Called once at the end, with the pointerup event, or undefined if the pointer was lost, for example because the
   * browser started to scroll.
   */
  readonly onEnd: (released: PointerEvent | undefined) => void;
}

/**
 * Tracks a pressed pointer across the window until it is released or lost. If the pressed element has captured the
 * pointer, removing the element counts as a loss.
 */
export function followPointer(pointerId: number, { onMove, onEnd }: PointerFollower): void {
  const listening = new AbortController();
  const { signal } = listening;

  const handleMove = (event: PointerEvent) => {
    if (event.pointerId !== pointerId) return;
    if (event.buttons === 0) return stopFollowing(undefined); // the button was released outside the window
    onMove(event);
  };
  const handleRelease = (event: PointerEvent) => {
    if (event.pointerId === pointerId) stopFollowing(event);
  };
  const handleLostPointer = (event: PointerEvent) => {
    if (event.pointerId === pointerId) stopFollowing(undefined);
  };
  function stopFollowing(released: PointerEvent | undefined) {
    listening.abort();
    onEnd(released);
  }

  window.addEventListener("pointermove", handleMove, { signal });
  window.addEventListener("pointerup", handleRelease, { signal });
  window.addEventListener("pointercancel", handleLostPointer, { signal });
  window.addEventListener("lostpointercapture", handleLostPointer, { signal });
  window.addEventListener("blur", () => stopFollowing(undefined), { signal });
}
