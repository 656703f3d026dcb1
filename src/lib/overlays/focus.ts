const FOCUSABLE =
  'a[href], button, input, select, textarea, summary, iframe, audio[controls], video[controls], [contenteditable="true"], [tabindex]';

/** The tabbable elements in a container, in document order. */
export function tabbableElements(container: HTMLElement): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.tabIndex >= 0 && !element.matches(":disabled") && isShown(element),
  );
}

/**
 * The element to focus so that Tab goes through the containers in turn and then starts again. Undefined if the next
 * element is in the same container, where the browser moves the focus itself.
 */
export function nextTabTarget(containers: readonly HTMLElement[], backwards: boolean): HTMLElement | undefined {
  const focused = document.activeElement;
  const elements = containers.flatMap(tabbableElements);
  const container = containers.find((candidate) => candidate !== focused && candidate.contains(focused));
  if (!container) return elements.at(backwards ? -1 : 0) ?? containers[0];
  const inside = tabbableElements(container);
  const edge = inside.at(backwards ? 0 : -1);
  if (!edge || focused !== edge) return undefined;
  const next = elements.indexOf(edge) + (backwards ? -1 : 1);
  return elements.at(next % elements.length);
}

/** Focuses the first of the elements that accepts focus. */
export function focusFirstOf(elements: Iterable<HTMLElement | null | undefined>): void {
  for (const element of elements) {
    // A disabled element can remain `document.activeElement` until the next frame.
    if (!element?.isConnected || element === document.body || element.matches(":disabled")) continue;
    // Skip inert elements: they never accept focus, and trying would force a layout of the hidden page that they may be
    // in.
    if (element.closest("[inert]")) continue;
    element.focus({ preventScroll: true });
    if (document.activeElement === element) return;
  }
}

/** Whether focus was lost because the focused element was removed or disabled. */
export function isFocusLost(): boolean {
  const { activeElement } = document;
  return activeElement === null || activeElement === document.body || activeElement.matches(":disabled");
}

/** Whether the element is rendered and not hidden. It may still be outside the window, or covered. */
export function isShown(element: HTMLElement): boolean {
  return typeof element.checkVisibility !== "function" || element.checkVisibility({ visibilityProperty: true });
}

/**
 * Whether a field loses focus only because the user switches to another window. The field gets the focus back on
 * return.
 */
export function isWindowBlur({ target }: Pick<Event, "target">): boolean {
  return target === document.activeElement;
}
