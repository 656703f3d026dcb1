const FOCUSABLE =
  'a[href], button, input, select, textarea, summary, iframe, audio[controls], video[controls], [contenteditable="true"], [tabindex]';

/** The tabbable elements in a container, in document order. */
export function reachableByTab(container: HTMLElement): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.tabIndex >= 0 && !element.matches(":disabled") && isShown(element),
  );
}

/** The element to focus so that Tab wraps inside the container; undefined if the browser's default stays inside. */
export function tabTarget(container: HTMLElement, backwards: boolean): HTMLElement | undefined {
  const elements = reachableByTab(container);
  const focused = document.activeElement;
  const last = elements.at(-1);
  const edge = backwards ? elements[0] : last;
  const isInside = focused !== container && container.contains(focused);
  if (isInside && focused !== edge) return undefined;
  return (backwards ? last : elements[0]) ?? container;
}

/** Focuses the first of the elements that accepts focus. */
export function focusFirstOf(elements: Iterable<HTMLElement | null | undefined>): void {
  for (const element of elements) {
    if (!element?.isConnected || element === document.body) continue;
    element.focus({ preventScroll: true });
    if (document.activeElement === element) return;
  }
}

/** Whether focus was lost because the focused element was removed or disabled. */
export function isFocusLost(): boolean {
  const { activeElement } = document;
  return activeElement === null || activeElement === document.body || activeElement.matches(":disabled");
}

function isShown(element: HTMLElement): boolean {
  return typeof element.checkVisibility !== "function" || element.checkVisibility({ visibilityProperty: true });
}
