import { childElements } from "./child-elements";

/**
 * Expands the element that a site scrolls instead of the page, if there is one. Otherwise, the board would contain only
 * the part in view.
 */
export function expandMainScroller(): void {
  if (document.documentElement.scrollHeight > innerHeight) return;
  // Unlike a search in the document, this finds no closed menu that would fill the window.
  const scroller = document.elementsFromPoint(innerWidth / 2, innerHeight / 2).findLast(isMainScroller);
  if (!scroller) return;
  // The elements around the scroller grow with it, so that their backgrounds and a bar at the bottom stay in place.
  const hidden = scroller.scrollHeight - scroller.clientHeight;
  const frames: { element: HTMLElement; height: number; isFixed: boolean }[] = [];
  for (let element: HTMLElement | null = scroller; element; element = element.parentElement) {
    const { height, position } = getComputedStyle(element);
    frames.push({ element, height: Number.parseFloat(height) + hidden, isFixed: position === "fixed" });
    // Keep the height of sections and sidebars that are as high as the window.
    for (const child of childElements(element)) {
      if (child instanceof HTMLElement) pin(child, { "min-height": getComputedStyle(child).height });
    }
  }
  for (const { element, height, isFixed } of frames) {
    pin(element, {
      height: "auto",
      "min-height": `${height}px`,
      "max-height": "none",
      bottom: "auto",
      overflow: "visible",
    });
    if (isFixed) pin(element, { position: "absolute" });
  }
}

function isMainScroller(element: Element): element is HTMLElement {
  if (!(element instanceof HTMLElement) || element instanceof HTMLTextAreaElement) return false;
  const { scrollHeight, clientHeight, clientWidth } = element;
  const isLarge = clientHeight > innerHeight / 2 && clientWidth > innerWidth / 2;
  return isLarge && scrollHeight > clientHeight + 1 && /auto|scroll/.test(getComputedStyle(element).overflowY);
}

function pin(element: HTMLElement, style: Readonly<Record<string, string>>): void {
  for (const [property, value] of Object.entries(style)) element.style.setProperty(property, value, "important");
}
