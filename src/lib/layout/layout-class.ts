import { useSyncExternalStore } from "react";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { mediaQuery } from "./media-query";

export type LayoutClass = "phone" | "tablet" | "zoravar";

const PHONE_MAX_WIDTH = 767;
const TABLET_MAX_WIDTH = 1023;

const PHONE_CONDITION = `(max-width: ${PHONE_MAX_WIDTH}px)`;
const TABLET_CONDITION = `(max-width: ${TABLET_MAX_WIDTH}px)`;

/**
 * One entry per component that prevents layout changes, because remounting would interrupt its work, such as a terminal
 * session.
 */
const locks = new Set<object>();
let isPhoneLocked = false;
const unlockListeners = new Set<() => void>();

/** The layout for the current window width; "zoravar" is the desktop layout. */
export function currentLayoutClass(): LayoutClass {
  if (locks.size > 0 ? isPhoneLocked : isPhoneWidth()) return "phone";
  return mediaQuery(TABLET_CONDITION)?.matches ? "tablet" : "zoravar";
}

export function useLayoutClass(): LayoutClass {
  return useSyncExternalStore(watchLayout, currentLayoutClass, () => "zoravar");
}

export function useIsPhoneLayout(): boolean {
  return useLayoutClass() === "phone";
}

/**
 * Prevents the app from switching to or from the phone layout when the window's width changes. Returns a function that
 * allows it again.
 */
export function lockLayout(): () => void {
  const lock = {};
  if (locks.size === 0) isPhoneLocked = isPhoneWidth();
  locks.add(lock);
  return () => {
    locks.delete(lock);
    if (locks.size === 0) for (const listener of unlockListeners) listener();
  };
}

/**
 * Prevents layout changes while the page is printed. Paper is narrow enough for the phone layout, which would replace
 * what the user wants to print. Returns a function that undoes it.
 */
export function lockLayoutWhilePrinting(): () => void {
  let unlock: (() => void) | undefined;
  const started = () => {
    unlock ??= lockLayout();
  };
  const ended = () => {
    unlock?.();
    unlock = undefined;
  };
  addEventListener("beforeprint", started);
  addEventListener("afterprint", ended);
  return () => {
    removeEventListener("beforeprint", started);
    removeEventListener("afterprint", ended);
    ended();
  };
}

/**
 * Whether the window is narrow enough for the phone layout. The desktop app never uses it, however small the window or
 * large the zoom.
 */
function isPhoneWidth(): boolean {
  const isDesktopWindow = desktopBridge() !== undefined && !isRemoteClient();
  return !isDesktopWindow && mediaQuery(PHONE_CONDITION)?.matches === true;
}

function watchLayout(changed: () => void): () => void {
  const queries = [PHONE_CONDITION, TABLET_CONDITION].map(mediaQuery);
  for (const query of queries) query?.addEventListener("change", changed);
  unlockListeners.add(changed);
  return () => {
    for (const query of queries) query?.removeEventListener("change", changed);
    unlockListeners.delete(changed);
  };
}
