/** An element, and where on the screen its top belongs. */
export interface Landmark {
  readonly element: Element;
  readonly top: number;
}

const ENOUGH = 8;

/**
 * What begins in view, from the top: first the parts of what is cut off there, then what follows. Where nothing begins,
 * what covers the view. The content's own children must all have a place, one below the other.
 */
export function findLandmarks(column: Element, content: Element): readonly Landmark[] {
  const view = column.getBoundingClientRect();
  const found: Landmark[] = [];
  let covering: Landmark | undefined;

  function look({ children }: Element, from: number): void {
    for (let index = from; index < children.length && found.length < ENOUGH; index++) {
      const element = children[index];
      const { top, bottom } = element?.getBoundingClientRect() ?? view;
      if (!element || bottom <= view.top || bottom === top) continue;
      if (top >= view.bottom) return;
      if (top >= view.top) {
        found.push({ element, top });
      } else {
        covering = { element, top };
        look(element, 0);
      }
    }
  }
  look(content, firstBelow(content.children, view.top));
  return found.length === 0 && covering ? [covering] : found;
}

export function topOf(element: Element): number {
  return element.getBoundingClientRect().top;
}

/** The first of many elements, one below the other, that reaches below a line of the screen. */
export function firstBelow(elements: HTMLCollection, line: number): number {
  let [first, end] = [0, elements.length];
  while (first < end) {
    const middle = (first + end) >> 1;
    const isAbove = (elements[middle]?.getBoundingClientRect().bottom ?? 0) <= line;
    if (isAbove) first = middle + 1;
    else end = middle;
  }
  return first;
}
