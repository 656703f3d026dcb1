import { isShown } from "@/lib/overlays/focus";
import { isShallowEqual } from "@/lib/records/structural-sharing";

/** The values of the `data-tour` attribute, which marks the controls and panels that a coach mark can point at. */
export type TourAnchor =
  | "composer"
  | "model"
  | "computer"
  | "computer-tabs"
  | "computer-browser"
  | "tools"
  | "nav-apps"
  | "nav-automations"
  | "apps-panel"
  | "automations-page"
  | "approval"
  | "connector";

/** A rectangle in viewport pixels. */
export interface AnchorBox {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

/** Where an anchor is, and the size of the window that it is in. */
export interface AnchorPlace {
  readonly box: AnchorBox;
  readonly viewport: Size;
}

/** How far the highlighted box reaches beyond the anchor's element on each side. */
const SPOT_PADDING = 8;

/** The anchor's last element in the page that is not hidden. */
export function findTourAnchor(anchor: TourAnchor): HTMLElement | undefined {
  return [...document.querySelectorAll<HTMLElement>(`[data-tour="${anchor}"]`)].findLast(isShown);
}

export function hasTourAnchor(anchor: TourAnchor): boolean {
  return findTourAnchor(anchor) !== undefined;
}

/** Returns false if the anchor is not in the page. */
export function clickTourAnchor(anchor: TourAnchor): boolean {
  const element = findTourAnchor(anchor);
  element?.click();
  return element !== undefined;
}

/** The box to highlight; undefined while no part of the anchor is in the viewport. */
function tourAnchorBox(anchor: TourAnchor): AnchorBox | undefined {
  const rect = findTourAnchor(anchor)?.getBoundingClientRect();
  if (!rect || rect.width === 0 || rect.height === 0) return undefined;
  const { left, top, right, bottom } = rect;
  if (right <= 0 || bottom <= 0 || left >= innerWidth || top >= innerHeight) return undefined;
  return {
    x: left - SPOT_PADDING,
    y: top - SPOT_PADDING,
    w: rect.width + 2 * SPOT_PADDING,
    h: rect.height + 2 * SPOT_PADDING,
  };
}

/**
 * Measures the anchor whenever it may have moved, at most once per frame. Calls `onMove` only if its place has changed,
 * and not while it cannot be seen. Returns the function that stops it.
 */
export function followTourAnchor(anchor: TourAnchor, onMove: (place: AnchorPlace) => void): () => void {
  let frame: number | undefined;
  let last: AnchorPlace | undefined;
  let resizing: Element | undefined;
  // A later change must not postpone a pending measurement: animated avatars cause changes in every frame.
  const measureSoon = () => {
    frame ??= requestAnimationFrame(measureAnchor);
  };
  const sizes = new ResizeObserver(measureSoon);
  const changes = new MutationObserver(measureSoon);

  function measureAnchor() {
    frame = undefined;
    const element = findTourAnchor(anchor);
    if (element && element !== resizing) {
      sizes.disconnect();
      sizes.observe(element);
      resizing = element;
    }
    const box = tourAnchorBox(anchor);
    if (!box) return;
    const place = { box, viewport: { width: innerWidth, height: innerHeight } };
    if (isShallowEqual(last, place, (one, other) => isShallowEqual(one, other))) return;
    last = place;
    onMove(place);
  }

  const listening = new AbortController();
  for (const event of ["resize", "scroll", "transitionend", "animationend"]) {
    window.addEventListener(event, measureSoon, { capture: true, passive: true, signal: listening.signal });
  }
  changes.observe(document.body, { childList: true, subtree: true, attributeFilter: ["class", "style"] });
  measureSoon();
  return () => {
    listening.abort();
    sizes.disconnect();
    changes.disconnect();
    if (frame !== undefined) cancelAnimationFrame(frame);
  };
}
