/**
 * Some sites scroll an element that fills the window instead of the page. Without this, a board would have only the part
 * that is in view.
 */
export function expandMainScroller(): void {
  if (document.documentElement.scrollHeight > innerHeight) return;
  const scroller = [...document.querySelectorAll<HTMLElement>("body, body :not(textarea)")].find(isMainScroller);
  if (!scroller) return;
  // Sections that are as high as the scroller keep their height.
  for (const section of scroller.children) {
    if (section instanceof HTMLElement) pin(section, { "min-height": getComputedStyle(section).height });
  }
  for (let element: HTMLElement | null = scroller; element; element = element.parentElement) {
    const isFixed = getComputedStyle(element).position === "fixed";
    pin(element, { height: "auto", "max-height": "none", bottom: "auto", overflow: "visible" });
    if (isFixed) pin(element, { position: "absolute" });
  }
}

function isMainScroller(element: HTMLElement): boolean {
  const { scrollHeight, clientHeight, clientWidth } = element;
  const isLarge = clientHeight > innerHeight / 2 && clientWidth > innerWidth / 2;
  return isLarge && scrollHeight > clientHeight + 1 && /auto|scroll/.test(getComputedStyle(element).overflowY);
}

function pin(element: HTMLElement, style: Readonly<Record<string, string>>): void {
  for (const [property, value] of Object.entries(style)) element.style.setProperty(property, value, "important");
}
