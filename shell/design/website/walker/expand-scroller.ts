import { childElements } from "./child-elements";

/**
 * Some sites scroll an element that fills the window instead of the page. Without this, a board would have only the part
 * that is in view.
 */
export function expandMainScroller(): void {
  if (document.documentElement.scrollHeight > innerHeight) return;
  // Unlike a search in the document, this finds no closed menu that would fill the window.
  const scroller = document.elementsFromPoint(innerWidth / 2, innerHeight / 2).findLast(isMainScroller);
  if (!scroller) return;
  // Sections that are as high as the scroller keep their height.
  for (const section of childElements(scroller)) {
    if (section instanceof HTMLElement) pin(section, { "min-height": getComputedStyle(section).height });
  }
  // The frames around the scroller grow with it, so that their backgrounds and a bar at their bottom stay around it.
  const hidden = scroller.scrollHeight - scroller.clientHeight;
  const frames: { element: HTMLElement; height: number; isFixed: boolean }[] = [];
  for (let element: HTMLElement | null = scroller; element; element = element.parentElement) {
    const { height, position } = getComputedStyle(element);
    frames.push({ element, height: Number.parseFloat(height) + hidden, isFixed: position === "fixed" });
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
