/** An element of the column, or a range of text in it. */
export type Placed = Pick<Element, "getBoundingClientRect" | "getClientRects">;

/** A scroll anchor: an element, and the viewport y at which its top should stay. */
export interface Landmark {
  readonly element: Placed;
  readonly top: number;
}

const MAX_LANDMARKS = 8;

/**
 * Finds the first elements whose top is inside the viewport. Descends into any element that the viewport's top edge
 * cuts. Also descends into blocks of messages: when earlier messages load, the date above a block's first message can
 * disappear, which moves the messages but not the top of the block. Falls back to the element that covers the viewport.
 * The children of `content` must all have a box and be stacked vertically.
 */
export function findLandmarks(column: Element, content: Element): readonly Landmark[] {
  const view = column.getBoundingClientRect();
  const found: Landmark[] = [];
  let covering: Landmark | undefined;

  function collectVisible(parent: Element, from: number): void {
    const { children } = parent;
    for (let index = from; index < children.length && found.length < MAX_LANDMARKS; index++) {
      const element = children[index];
      const { top, bottom } = element?.getBoundingClientRect() ?? view;
      if (!element || bottom <= view.top || bottom === top) continue;
      if (top >= view.bottom) return;
      if (top >= view.top && !(parent === content && element.querySelector("[data-mid]"))) {
        found.push({ element, top });
      } else {
        covering = { element, top };
        collectVisible(element, 0);
      }
    }
  }
  collectVisible(content, firstBelow(content.children, view.top));
  return found.length === 0 && covering ? [covering] : found;
}

export function topOf(element: Placed): number {
  return element.getBoundingClientRect().top;
}

/** Binary search: the index of the first vertically stacked element whose bottom is below the viewport y `line`. */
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
