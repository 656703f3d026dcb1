import { createContext } from "react";
import { firstBelow } from "./landmarks";

/**
 * Tells the stretches of a column when they come near the view, and when they are far again. An observer of the browser's
 * would look at each of them in every frame.
 */
export interface Nearness {
  /** For a direct child of the column's content; the answer ends it. */
  watch(stretch: Element, tell: (isNear: boolean) => void): () => void;
  start(column: HTMLElement, content: HTMLElement): () => void;
}

/** For the stretches inside. */
export const NearnessContext = createContext<Nearness | undefined>(undefined);

/** So far around the view, in pixels, is near: more than anyone scrolls at once. */
const NEAR_PX = 2000;
/** Looking again sooner would find the same. */
const LOOKS_EVERY_PX = 250;

export function createNearness(): Nearness {
  const watched = new Map<Element, (isNear: boolean) => void>();
  let near: ReadonlySet<Element> = new Set();

  function tellChanges(now: ReadonlySet<Element>): void {
    const before = near;
    near = now;
    for (const stretch of now) if (!before.has(stretch)) watched.get(stretch)?.(true);
    for (const stretch of before) if (!now.has(stretch)) watched.get(stretch)?.(false);
  }
  return {
    watch(stretch, tell) {
      watched.set(stretch, tell);
      tell(near.has(stretch));
      return () => watched.delete(stretch);
    },
    start(column, content) {
      let lookedAt = 0;
      const look = () => {
        lookedAt = column.scrollTop;
        const { top, bottom } = column.getBoundingClientRect();
        tellChanges(childrenBetween(content, top - NEAR_PX, bottom + NEAR_PX));
      };
      const lookAgain = () => {
        if (Math.abs(column.scrollTop - lookedAt) >= LOOKS_EVERY_PX) look();
      };
      column.addEventListener("scroll", lookAgain, { passive: true });
      const layouts = new ResizeObserver(look);
      layouts.observe(column);
      layouts.observe(content);
      return () => {
        column.removeEventListener("scroll", lookAgain);
        layouts.disconnect();
      };
    },
  };
}

function childrenBetween({ children }: Element, top: number, bottom: number): ReadonlySet<Element> {
  const found = new Set<Element>();
  for (let index = firstBelow(children, top); index < children.length; index++) {
    const element = children[index];
    if (!element || element.getBoundingClientRect().top >= bottom) break;
    found.add(element);
  }
  return found;
}
