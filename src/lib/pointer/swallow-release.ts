/** Prevents lifting the finger from counting as a tap on an element that has just opened under it. */
export function swallowRelease(): void {
  const swallow = (event: TouchEvent) => event.preventDefault();
  window.addEventListener("touchend", swallow, { capture: true, once: true, passive: false });
}
