const FOCUSABLE =
  'a[href], button, input, select, textarea, summary, iframe, audio[controls], video[controls], [contenteditable="true"], [tabindex]';

/** What Tab can reach inside an element, in its order. */
export function reachableByTab(container: HTMLElement): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.tabIndex >= 0 && !element.matches(":disabled") && isShown(element),
  );
}

/** Where Tab must be led so that it stays inside; nothing while the browser's own step does that. */
export function tabTarget(container: HTMLElement, backwards: boolean): HTMLElement | undefined {
  const elements = reachableByTab(container);
  const focused = document.activeElement;
  const last = elements.at(-1);
  const edge = backwards ? elements[0] : last;
  const isInside = focused !== container && container.contains(focused);
  if (isInside && focused !== edge) return undefined;
  return (backwards ? last : elements[0]) ?? container;
}

/** Gives focus to the first element that can take it. */
export function focusFirstOf(elements: Iterable<HTMLElement | null | undefined>): void {
  for (const element of elements) {
    if (!element?.isConnected || element === document.body) continue;
    element.focus({ preventScroll: true });
    if (document.activeElement === element) return;
  }
}

/** Focus belongs to nothing: what had it has left the page, or cannot be used any more. */
export function isFocusLost(): boolean {
  const { activeElement } = document;
  return activeElement === null || activeElement === document.body || activeElement.matches(":disabled");
}

function isShown(element: HTMLElement): boolean {
  return typeof element.checkVisibility !== "function" || element.checkVisibility({ visibilityProperty: true });
}
