import { childElements } from "./child-elements";
import { pageHeight } from "./geometry";

/**
 * Expands the element that a site scrolls instead of the page, if there is one. Otherwise, the board would contain only
 * the part in view. `maxHeight` limits the expanded element: otherwise, a virtual list would render all of its rows,
 * and a list that loads more at its end would never stop.
 */
export function expandMainScroller(maxHeight: number): void {
  if (pageHeight() > innerHeight) return;
  // Unlike a search in the document, this finds no closed menu that would fill the window.
  const scroller = document.elementsFromPoint(innerWidth / 2, innerHeight / 2).findLast(isMainScroller);
  if (!scroller) return;
  const hidden = Math.min(scroller.scrollHeight, maxHeight) - scroller.clientHeight;
  // Read all heights before the first change: otherwise, each of them would need a new layout of the page.
  const changes: (readonly [HTMLElement, Readonly<Record<string, string>>])[] = [];
  for (let element: HTMLElement | null = scroller; element; element = element.parentElement) {
    // Keep the height of sections and sidebars that are as high as the window. Fix a height in percent, because
    // elements inside can have one too, which browsers ignore unless the outer height is definite.
    for (const child of childElements(element)) {
      if (!(child instanceof HTMLElement)) continue;
      const isRelative = `${child.computedStyleMap().get("height")}`.includes("%");
      changes.push([child, { [isRelative ? "height" : "min-height"]: getComputedStyle(child).height }]);
    }
    // The elements around the scroller grow with it, so that their backgrounds and a bar at the bottom stay in place.
    const { height, minWidth, position } = getComputedStyle(element);
    changes.push([
      element,
      {
        height: "auto",
        "min-height": `${Number.parseFloat(height) + hidden}px`,
        "max-height": `${maxHeight}px`,
        bottom: "auto",
        overflow: "visible",
        "min-width": minWidth === "auto" ? "0px" : minWidth, // Without it, a wide table would widen a flex item.
        position: position === "fixed" ? "absolute" : position,
      },
    ]);
  }
  // From the outside in, because elements around the scroller are children too.
  for (const [element, style] of changes.reverse()) {
    for (const [property, value] of Object.entries(style)) element.style.setProperty(property, value, "important");
  }
}

function isMainScroller(element: Element): element is HTMLElement {
  if (!(element instanceof HTMLElement) || element instanceof HTMLTextAreaElement) return false;
  const { scrollHeight, clientHeight, clientWidth } = element;
  const isLarge = clientHeight > innerHeight / 2 && clientWidth > innerWidth / 2;
  return isLarge && scrollHeight > clientHeight + 1 && /auto|scroll/.test(getComputedStyle(element).overflowY);
}
