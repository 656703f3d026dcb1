import { createContext } from "react";
import { firstBelow } from "./landmarks";

/**
 * Notifies the column's blocks when they come near the viewport and when they leave it. Selected blocks always count as
 * near, because copied text would lack blocks that are not rendered. This does not use an IntersectionObserver, which
 * would check every block in every frame.
 */
export interface ProximityTracker {
  /** Watches a direct child of the column's content. Returns the function that unsubscribes. */
  watch(block: Element, listener: (isNear: boolean) => void): () => void;
  start(column: HTMLElement, content: HTMLElement): () => void;
}

export const ProximityContext = createContext<ProximityTracker | undefined>(undefined);

/** The margin around the viewport that counts as near. It is larger than any single scroll step. */
const NEAR_PX = 2000;
/** The scroll distance between two checks; smaller moves hardly change the result. */
const CHECK_INTERVAL_PX = 250;

export function createProximityTracker(): ProximityTracker {
  const watched = new Map<Element, (isNear: boolean) => void>();
  let near: ReadonlySet<Element> = new Set();
  let resizeObserver: ResizeObserver | undefined;

  function notifyChanges(now: ReadonlySet<Element>): void {
    const before = near;
    near = now;
    for (const block of now) if (!before.has(block)) watched.get(block)?.(true);
    for (const block of before) if (!now.has(block)) watched.get(block)?.(false);
  }
  return {
    watch(block, listener) {
      watched.set(block, listener);
      listener(near.has(block));
      // Observing a block causes a first check. The size of the content may cause none: it stays the same if the block
      // replaces another one of the same height.
      resizeObserver?.observe(block);
      return () => {
        watched.delete(block);
        resizeObserver?.unobserve(block);
      };
    },
    start(column, content) {
      let checkedAt = 0;
      const updateNearBlocks = () => {
        checkedAt = column.scrollTop;
        const { top, bottom } = column.getBoundingClientRect();
        const nearBlocks = childrenBetween(content, top - NEAR_PX, bottom + NEAR_PX);
        notifyChanges(new Set([...nearBlocks, ...[...watched.keys()].filter(isSelected)]));
      };
      const handleScroll = () => {
        if (Math.abs(column.scrollTop - checkedAt) >= CHECK_INTERVAL_PX) updateNearBlocks();
      };
      const handleSelection = () => document.getSelection()?.isCollapsed || updateNearBlocks();
      column.addEventListener("scroll", handleScroll, { passive: true });
      document.addEventListener("selectionchange", handleSelection);
      const observer = new ResizeObserver(updateNearBlocks);
      resizeObserver = observer;
      observer.observe(column);
      observer.observe(content);
      return () => {
        column.removeEventListener("scroll", handleScroll);
        document.removeEventListener("selectionchange", handleSelection);
        observer.disconnect();
      };
    },
  };
}

/** Whether the selection, or the caret from which Shift+click extends it, touches the block. */
function isSelected(block: Element): boolean {
  return document.getSelection()?.containsNode(block, true) === true;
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
