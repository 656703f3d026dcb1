import { useEffect, useState } from "react";

/** The attribute of a placeholder over which the shell displays a native view. */
export const NATIVE_VIEW_HOST = "data-native-view-host";

const EXPLICIT_OVERLAYS = '[aria-modal="true"], [role="dialog"], [role="menu"], [popover], [data-native-view-overlay]';
const NATIVE_VIEW_OVERLAY_SELECTORS = `${EXPLICIT_OVERLAYS}, .fixed, .absolute`;
/** A positioned element with at least this z-index counts as an overlay. */
const OVERLAY_Z_INDEX = 10;

/** Whether any overlay of the page overlaps a native view. The view would hide the overlay. */
function nativeViewsCovered(): boolean {
  const hosts = [...document.querySelectorAll(`[${NATIVE_VIEW_HOST}]`)];
  const boxes = hosts.map((host) => host.getBoundingClientRect()).filter(hasArea);
  if (boxes.length === 0) return false;
  return [...document.querySelectorAll(NATIVE_VIEW_OVERLAY_SELECTORS)].some((candidate) => {
    if (hosts.some((host) => host.contains(candidate) || candidate.contains(host))) return false;
    const box = candidate.getBoundingClientRect();
    return hasArea(box) && boxes.some((host) => overlaps(box, host)) && isOverlay(candidate);
  });
}

function isOverlay(element: Element): boolean {
  const { display, visibility, opacity, zIndex } = getComputedStyle(element);
  if (display === "none" || visibility === "hidden" || Number(opacity) === 0) return false;
  return element.matches(EXPLICIT_OVERLAYS) || Number(zIndex) >= OVERLAY_Z_INDEX;
}

function hasArea({ width, height }: DOMRect): boolean {
  return width > 0 && height > 0;
}

function overlaps(one: DOMRect, other: DOMRect): boolean {
  return one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom;
}

const WATCHED_ATTRIBUTES = ["class", "style", "aria-hidden", "aria-modal", "role", "open", "popover"];
const WATCHED_EVENTS = ["toggle", "animationstart", "animationend", "transitionstart", "transitionend", "scroll"];

/** Calls `listener` after any event that may move or cover an element, at most once per frame. */
export function onPageLayoutChange(listener: () => void): () => void {
  let frame: number | undefined;
  const schedule = () => {
    frame ??= requestAnimationFrame(() => {
      frame = undefined;
      listener();
    });
  };
  const mutations = new MutationObserver(schedule);
  mutations.observe(document.body, {
    subtree: true,
    childList: true,
    attributes: true,
    attributeFilter: WATCHED_ATTRIBUTES,
  });
  const sizes = new ResizeObserver(schedule);
  for (const element of [document.body, ...document.querySelectorAll(`[${NATIVE_VIEW_HOST}]`)]) sizes.observe(element);
  const listening = new AbortController();
  const { signal } = listening;
  for (const name of WATCHED_EVENTS) document.addEventListener(name, schedule, { capture: true, signal });
  window.addEventListener("resize", schedule, { signal });
  return () => {
    mutations.disconnect();
    sizes.disconnect();
    listening.abort();
    if (frame !== undefined) cancelAnimationFrame(frame);
  };
}

/** Whether the native views must be hidden. */
export function useNativeViewsCovered(overlayOpen: boolean): boolean {
  const [isCovered, setCovered] = useState(false);
  useEffect(() => {
    const updateCovered = () => setCovered(nativeViewsCovered());
    updateCovered();
    return onPageLayoutChange(updateCovered);
  }, []);
  return overlayOpen || isCovered;
}
