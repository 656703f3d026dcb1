import { isComposerField } from "@/lib/drafts/focus-composer";
import { prefersReducedMotion } from "@/lib/motion/reduced-motion";
import { findLandmarks, type Landmark, topOf } from "./landmarks";

/**
 * Where the reader is in a column that grows at both ends.
 *
 * Either the reader follows: the end of the column is in view, whatever comes. Or the reader reads: what begins at the
 * top of the view stands still on the screen, to the pixel, whatever appears, grows or goes above it. Only the person
 * changes from one to the other. After each layout, and before it is painted, one observer scrolls the column to where
 * this holds again; so nobody who draws into the column has to think of the reader's place.
 */
export interface ReadingPlace {
  /** Goes to the end and stays there. */
  follow(): void;
  /** Brings an element into the middle of the view, and stays there. It glides only to what has been there before. */
  show(element: Element, isNew: boolean): void;
  /** While the thread goes on below what is drawn, the end of the column is nothing to follow. */
  setCutShort(isCutShort: boolean): void;
  end(): void;
}

/** What the column's surroundings show of the reader's place. */
export interface PlaceFacts {
  readonly isFollowing: boolean;
  /** The end is well out of view. */
  readonly isFar: boolean;
}

/** Closer than this to the end counts as there. */
const FOLLOW_BOTTOM_PX = 4;
const FAR_FROM_BOTTOM_PX = 160;
/** Further than this, in heights of the view, is jumped. */
const LONGEST_GLIDE = 2;
/** A finger that has gone down this far pulls earlier messages into view. */
const DRAG_PX = 4;
const UNFOLDS_MS = 300;

/** A press on these changes what stands around them. They stay under the hand. */
const UNFOLDING = "summary, [aria-expanded]:not([aria-haspopup]), [data-stays-put]";
const KEYS_UP = new Set(["PageUp", "Home", "ArrowUp"]);

/** The column scrolls its one content. The reader begins by following; `tell` gets the facts whenever they change. */
export function keepReadingPlace(
  column: HTMLElement,
  content: HTMLElement,
  tell: (facts: PlaceFacts) => void,
): ReadingPlace {
  let isFollowing = true;
  let told: PlaceFacts = { isFollowing, isFar: false };
  /** The first that is still there tells how far the page has moved under the reader. */
  let landmarks: readonly Landmark[] = [];
  /** What is on its way into the middle of the view. */
  let goal: Element | undefined;
  let isCutShort = false;
  let scrolledTo = 0;
  /** How far the column could be scrolled then. */
  let notedEnd = 0;
  let touchedAt = 0;
  let unfolding: ReturnType<typeof setTimeout> | undefined;

  function restore(): void {
    if (isFollowing) column.scrollTop = column.scrollHeight;
    else if (goal) approach(goal);
    else keepStill(0);
    note();
  }

  /** `moved` is how far the person has scrolled since the place was last right. */
  function keepStill(moved: number): void {
    const landmark = landmarks.find(({ element }) => element.getClientRects().length > 0);
    if (!landmark) {
      landmarks = findLandmarks(column, content);
      return;
    }
    const { element } = landmark;
    const top = landmark.top - moved;
    const drift = topOf(element) - top;
    // Any setting of it would end a glide that a key or the wheel has begun.
    if (drift !== 0) column.scrollTop += drift;
    const isOnlyScrolled = moved !== 0 && drift === 0;
    if (isOnlyScrolled && isNearTop(top)) {
      landmarks = landmarks.map((other) => ({ ...other, top: other.top - moved }));
      return;
    }
    // It keeps the place that it belongs to: what the browser rounds off must not add up. A place that the column has
    // become too short for is given up, or the thread would jump back to it as it grows again.
    const kept = Math.abs(topOf(element) - top) < 1 ? element : undefined;
    landmarks = findLandmarks(column, content).map((found) => (found.element === kept ? { element, top } : found));
  }

  function isNearTop(top: number): boolean {
    const distance = top - topOf(column);
    return distance >= 0 && distance < column.clientHeight / 4;
  }

  function approach(element: Element): void {
    goal = element;
    glideTo(middleOf(element));
    arrive(element);
  }

  function arrive(element: Element): void {
    if (Math.abs(column.scrollTop - middleOf(element)) >= 1) return;
    goal = undefined;
    landmarks = [{ element, top: topOf(element) }];
  }

  /** Where the column is scrolled to while the element is in the middle, or as near to it as can be. */
  function middleOf(element: Element): number {
    const { top, height } = element.getBoundingClientRect();
    const view = column.getBoundingClientRect();
    const above = Math.max(0, (view.height - height) / 2);
    return Math.min(endOfScroll(), Math.max(0, column.scrollTop + top - view.top - above));
  }

  function glideTo(wanted: number): void {
    const isNear = Math.abs(wanted - column.scrollTop) < LONGEST_GLIDE * column.clientHeight;
    column.scrollTo({ top: wanted, behavior: isNear && !prefersReducedMotion() ? "smooth" : "instant" });
  }

  function note(): void {
    scrolledTo = column.scrollTop;
    notedEnd = endOfScroll();
    const isFar = !isFollowing && distanceToEnd() > FAR_FROM_BOTTOM_PX;
    if (told.isFollowing === isFollowing && told.isFar === isFar) return;
    told = { isFollowing, isFar };
    tell(told);
  }

  /** While all of the column is in view, there is nothing to leave. */
  function stay(): void {
    const isStaying = !isFollowing && !goal;
    if (isStaying || column.scrollHeight <= column.clientHeight) return;
    isFollowing = false;
    goal = undefined;
    landmarks = findLandmarks(column, content);
    note();
  }

  function follow(): void {
    isFollowing = true;
    goal = undefined;
    note();
  }

  const endOfScroll = () => column.scrollHeight - column.clientHeight;
  const distanceToEnd = () => endOfScroll() - column.scrollTop;
  const isAtEnd = () => !isCutShort && distanceToEnd() < FOLLOW_BOTTOM_PX;

  /** By whatever means the person scrolls: some of them nobody else tells of. */
  function answerScroll(): void {
    // A column that has become shorter moves by itself.
    const moved = column.scrollTop - Math.min(scrolledTo, endOfScroll());
    if (isFollowing) {
      // Since the last frame it may have been shorter still, and moved further than its length now explains.
      const hasChanged = endOfScroll() !== notedEnd;
      if (moved < 0 && !isAtEnd() && !hasChanged) stay();
    } else if (goal) {
      arrive(goal);
    } else {
      keepStill(moved);
      if (moved > 0 && isAtEnd()) follow();
    }
    note();
  }

  /** The scroll that a turn of the wheel or a key begins comes later, and slowly at first. */
  function answerWheel({ deltaY, ctrlKey }: WheelEvent): void {
    if (ctrlKey) return; // that zooms
    if (deltaY < 0) stay();
    else if (isAtEnd()) follow();
  }
  function answerKey({ key, target }: KeyboardEvent): void {
    if (key === "PageUp" && isComposerField(target)) stay();
    if (!KEYS_UP.has(key) || !(target instanceof Element) || target.matches("textarea, input")) return;
    if (target === document.body || column.contains(target)) stay();
  }
  function answerTouch({ type, touches }: TouchEvent): void {
    const finger = touches.item(0);
    if (!finger) return;
    if (type === "touchstart") touchedAt = finger.clientY;
    else if (finger.clientY - touchedAt > DRAG_PX) stay();
  }
  function answerPress({ target, offsetX }: PointerEvent): void {
    const isOnScrollBar = target === column && offsetX >= column.clientWidth;
    if (goal || isOnScrollBar) stay();
  }
  function answerClick({ target }: MouseEvent): void {
    const pressed = target instanceof Element && target.closest(UNFOLDING);
    if (!pressed) return;
    const wasFollowing = isFollowing;
    stay();
    landmarks = [{ element: pressed, top: topOf(pressed) }, ...landmarks];
    clearTimeout(unfolding);
    if (wasFollowing) unfolding = setTimeout(() => isAtEnd() && follow(), UNFOLDS_MS);
  }

  const ending = new AbortController();
  const { signal } = ending;
  column.addEventListener("scroll", answerScroll, { signal, passive: true });
  column.addEventListener("wheel", answerWheel, { signal, passive: true });
  column.addEventListener("touchstart", answerTouch, { signal, passive: true });
  column.addEventListener("touchmove", answerTouch, { signal, passive: true });
  column.addEventListener("pointerdown", answerPress, { signal, passive: true });
  content.addEventListener("click", answerClick, { signal, capture: true });
  window.addEventListener("keydown", answerKey, { signal });
  const layouts = new ResizeObserver(restore);
  layouts.observe(column);
  layouts.observe(content);

  return {
    follow() {
      follow();
      glideTo(column.scrollHeight);
    },
    show(element, isNew) {
      isFollowing = false;
      if (isNew) column.scrollTop = middleOf(element);
      approach(element);
      note();
    },
    setCutShort(isCut) {
      isCutShort = isCut;
    },
    end() {
      ending.abort();
      layouts.disconnect();
      clearTimeout(unfolding);
    },
  };
}
