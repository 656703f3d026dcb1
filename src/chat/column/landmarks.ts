/** An element, and where on the screen its top belongs. */
export interface Landmark {
  readonly element: Element;
  readonly top: number;
}

const ENOUGH = 8;

/**
 * What begins in view, from the top: first the parts of what is cut off there, then what follows. Where nothing begins,
 * what covers the view.
 */
export function findLandmarks(column: Element, content: Element): readonly Landmark[] {
  const view = column.getBoundingClientRect();
  const found: Landmark[] = [];
  let covering: Landmark | undefined;

  function look(parent: Element): void {
    for (const element of parent.children) {
      const { top, bottom } = element.getBoundingClientRect();
      if (bottom <= view.top || bottom === top) continue;
      if (top >= view.bottom || found.length === ENOUGH) return;
      if (top >= view.top) {
        found.push({ element, top });
      } else {
        covering = { element, top };
        look(element);
      }
    }
  }
  look(content);
  return found.length === 0 && covering ? [covering] : found;
}

export function topOf(element: Element): number {
  return element.getBoundingClientRect().top;
}
