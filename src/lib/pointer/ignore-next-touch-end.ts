/** Ignores the click from lifting the finger, which would otherwise hit an element that has just opened below it. */
export function ignoreNextTouchEnd(): void {
  const preventClick = (event: TouchEvent) => event.preventDefault();
  window.addEventListener("touchend", preventClick, { capture: true, once: true, passive: false });
}
