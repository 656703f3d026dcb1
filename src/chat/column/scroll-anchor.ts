import { isComposerField } from "@/lib/drafts/focus-composer";
import { prefersReducedMotion } from "@/lib/motion/reduced-motion";
import { findLandmarks, type Landmark, type Placed, topOf } from "./landmarks";

/**
 * Scroll anchoring for a column that grows at both ends.
 *
 * There are two modes. Following: the bottom stays in view as content arrives. Reading: the element at the top of the
 * viewport stays put, to the pixel, whatever changes above it. Only user input switches modes. A ResizeObserver
 * restores the position after each layout and before paint, so components in the column need no scroll logic.
 */
export interface ScrollAnchor {
  /** Scrolls to the bottom and keeps following it. */
  followBottom(): void;
  /** Centres an element and stops following. It jumps to a newly rendered element and scrolls smoothly to any other. */
  scrollToElement(element: Placed, isNew: boolean): void;
  /** Pass true while later messages are not rendered: reaching the bottom then does not start following. */
  setCutShort(isCutShort: boolean): void;
  dispose(): void;
}

/** The part of the scroll state that the UI renders. */
export interface ScrollState {
  readonly isFollowing: boolean;
  /** Whether the bottom is more than `FAR_FROM_BOTTOM_PX` away. */
  readonly isFar: boolean;
}

/** Within this distance, the column counts as scrolled to the bottom. */
const FOLLOW_BOTTOM_PX = 4;
const FAR_FROM_BOTTOM_PX = 160;
/** The longest smooth scroll, in viewport heights. Longer distances jump. */
const MAX_SMOOTH_SCROLL = 2;
/** A downward touch drag of this length stops following. */
const DRAG_PX = 4;
const DISCLOSURE_SETTLE_MS = 300;

/** Controls that resize the content around them when clicked. They are kept in place under the pointer. */
const DISCLOSURE_SELECTOR = "summary, [aria-expanded]:not([aria-haspopup]), [data-stays-put]";
const KEYS_UP = new Set(["PageUp", "Home", "ArrowUp"]);

/** Starts scroll anchoring, in following mode. `content` is the only child of the scrolling `column`. */
export function startScrollAnchor(
  column: HTMLElement,
  content: HTMLElement,
  onChange: (state: ScrollState) => void,
): ScrollAnchor {
  let isFollowing = true;
  let reported: ScrollState = { isFollowing, isFar: false };
  /** The first landmark that is still rendered measures how far a layout change moved the content. */
  let landmarks: readonly Landmark[] = [];
  /** The element that a running smooth scroll is centring. */
  let goal: Placed | undefined;
  let isCutShort = false;
  let scrolledTo = 0;
  /** The maximum scrollTop at the time `scrolledTo` was recorded. */
  let recordedEnd = 0;
  let touchedAt = 0;
  let disclosureTimer: ReturnType<typeof setTimeout> | undefined;
  /** The last message editor that `keepFocusedFieldInView` has scrolled into view. */
  let keptField: Element | null = null;

  function restorePosition(): void {
    if (isFollowing) column.scrollTop = column.scrollHeight;
    else if (goal) scrollToGoal(goal);
    else cancelLayoutShift(0);
    if (isFollowing) keepFocusedFieldInView();
    recordPosition();
  }

  /**
   * Stops following if it would hide the field in which the user edits a message above a long reply. This happens
   * only once for each field, so that the user can still scroll down to a growing reply.
   */
  function keepFocusedFieldInView(): void {
    const field = document.activeElement;
    if (!field?.matches("textarea, input") || !content.contains(field)) return;
    if (field === keptField || topOf(field) >= topOf(column)) return;
    keptField = field;
    field.scrollIntoView({ block: "center" });
    stopFollowing();
  }

  /** Cancels out layout shifts. `moved` is the distance that the user scrolled since the last call. */
  function cancelLayoutShift(moved: number): void {
    const landmark = landmarks.find(({ element }) => element.getClientRects().length > 0);
    if (!landmark) {
      landmarks = findLandmarks(column, content);
      return;
    }
    const { element } = landmark;
    const top = landmark.top - moved;
    const drift = topOf(element) - top;
    // Write only if necessary: any write to scrollTop cancels a smooth scroll that a key or the wheel has started.
    if (drift !== 0) column.scrollTop += drift;
    const isOnlyScrolled = moved !== 0 && drift === 0;
    if (isOnlyScrolled && isNearTop(top)) {
      landmarks = landmarks.map((other) => ({ ...other, top: other.top - moved }));
      return;
    }
    // Keep the landmark's intended position, so that rounding errors do not add up. Drop it if the column is now too
    // short to reach it, or the view would jump back when the column grows again.
    const kept = Math.abs(topOf(element) - top) < 1 ? element : undefined;
    landmarks = findLandmarks(column, content).map((found) => (found.element === kept ? { element, top } : found));
  }

  function isNearTop(top: number): boolean {
    const distance = top - topOf(column);
    return distance >= 0 && distance < column.clientHeight / 4;
  }

  function scrollToGoal(element: Placed): void {
    goal = element;
    scrollTo(centredScrollTop(element));
    endGoalIfReached(element);
  }

  function endGoalIfReached(element: Placed): void {
    if (Math.abs(column.scrollTop - centredScrollTop(element)) >= 1) return;
    goal = undefined;
    landmarks = [{ element, top: topOf(element) }];
  }

  /** The scrollTop that centres the element, clamped to the scrollable range. */
  function centredScrollTop(element: Placed): number {
    const { top, height } = element.getBoundingClientRect();
    const view = column.getBoundingClientRect();
    const above = Math.max(0, (view.height - height) / 2);
    return Math.min(endOfScroll(), Math.max(0, column.scrollTop + top - view.top - above));
  }

  function scrollTo(wanted: number): void {
    const isNear = Math.abs(wanted - column.scrollTop) < MAX_SMOOTH_SCROLL * column.clientHeight;
    column.scrollTo({ top: wanted, behavior: isNear && !prefersReducedMotion() ? "smooth" : "instant" });
  }

  function recordPosition(): void {
    scrolledTo = column.scrollTop;
    recordedEnd = endOfScroll();
    const isFar = !isFollowing && distanceToEnd() > FAR_FROM_BOTTOM_PX;
    if (reported.isFollowing === isFollowing && reported.isFar === isFar) return;
    reported = { isFollowing, isFar };
    onChange(reported);
  }

  /** Switches to reading mode, unless the content is too short to scroll. */
  function stopFollowing(): void {
    const isStaying = !isFollowing && !goal;
    if (isStaying || column.scrollHeight <= column.clientHeight) return;
    isFollowing = false;
    goal = undefined;
    landmarks = findLandmarks(column, content);
    recordPosition();
  }

  function startFollowing(): void {
    isFollowing = true;
    goal = undefined;
    recordPosition();
  }

  const endOfScroll = () => column.scrollHeight - column.clientHeight;
  const distanceToEnd = () => endOfScroll() - column.scrollTop;
  const isAtEnd = () => !isCutShort && distanceToEnd() < FOLLOW_BOTTOM_PX;

  /** Handles all scrolling, even if it fires none of the input events below, for example by assistive technology. */
  function handleScroll(): void {
    // When the content shrinks, the browser clamps scrollTop; that is not the user scrolling.
    const moved = column.scrollTop - Math.min(scrolledTo, endOfScroll());
    if (isFollowing) {
      // After a height change the move is ambiguous: the content may have shrunk and regrown within one frame.
      const hasChanged = endOfScroll() !== recordedEnd;
      if (moved < 0 && !isAtEnd() && !hasChanged) stopFollowing();
    } else if (goal) {
      endGoalIfReached(goal);
    } else {
      cancelLayoutShift(moved);
      if (moved > 0 && isAtEnd()) startFollowing();
    }
    recordPosition();
  }

  /** Stops following at once: the scroll that a wheel or key event causes starts later, and slowly. */
  function handleWheel({ deltaY, ctrlKey }: WheelEvent): void {
    if (ctrlKey) return; // Ctrl+wheel zooms
    if (deltaY < 0) stopFollowing();
    else if (isAtEnd()) startFollowing();
  }
  function handleKeyDown({ key, target }: KeyboardEvent): void {
    if (key === "PageUp" && isComposerField(target)) stopFollowing();
    if (!KEYS_UP.has(key) || !(target instanceof Element) || target.matches("textarea, input")) return;
    if (target === document.body || column.contains(target)) stopFollowing();
  }
  function handleTouch({ type, touches }: TouchEvent): void {
    const finger = touches.item(0);
    if (!finger) return;
    if (type === "touchstart") touchedAt = finger.clientY;
    else if (finger.clientY - touchedAt > DRAG_PX) stopFollowing();
  }
  /**
   * Restores the position after the browser has changed it: while an input method replaces several lines of the draft,
   * the message box is shorter for a moment, and the column taller. This must not count as scrolling by the user.
   */
  function handleInput({ target }: Event): void {
    if (isFollowing && isComposerField(target)) restorePosition();
  }
  function handlePointerDown({ target, offsetX }: PointerEvent): void {
    const isOnScrollBar = target === column && offsetX >= column.clientWidth;
    if (goal || isOnScrollBar) stopFollowing();
  }
  function handleClick({ target }: MouseEvent): void {
    const pressed = target instanceof Element && target.closest(DISCLOSURE_SELECTOR);
    if (!pressed) return;
    const wasFollowing = isFollowing;
    stopFollowing();
    landmarks = [{ element: pressed, top: topOf(pressed) }, ...landmarks];
    clearTimeout(disclosureTimer);
    if (wasFollowing) disclosureTimer = setTimeout(() => isAtEnd() && startFollowing(), DISCLOSURE_SETTLE_MS);
  }

  const listeners = new AbortController();
  const { signal } = listeners;
  column.addEventListener("scroll", handleScroll, { signal, passive: true });
  column.addEventListener("wheel", handleWheel, { signal, passive: true });
  column.addEventListener("touchstart", handleTouch, { signal, passive: true });
  column.addEventListener("touchmove", handleTouch, { signal, passive: true });
  column.addEventListener("pointerdown", handlePointerDown, { signal, passive: true });
  content.addEventListener("click", handleClick, { signal, capture: true });
  window.addEventListener("keydown", handleKeyDown, { signal });
  window.addEventListener("input", handleInput, { signal });
  const resizeObserver = new ResizeObserver(restorePosition);
  resizeObserver.observe(column);
  resizeObserver.observe(content);

  return {
    followBottom() {
      startFollowing();
      scrollTo(column.scrollHeight);
    },
    scrollToElement(element, isNew) {
      isFollowing = false;
      if (isNew) column.scrollTop = centredScrollTop(element);
      scrollToGoal(element);
      recordPosition();
    },
    setCutShort(isCut) {
      isCutShort = isCut;
    },
    dispose() {
      listeners.abort();
      resizeObserver.disconnect();
      clearTimeout(disclosureTimer);
    },
  };
}
