import { useSyncExternalStore } from "react";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { mediaQuery } from "./media-query";

export type LayoutClass = "phone" | "tablet" | "zoravar";

const PHONE_MAX_WIDTH = 767;
const TABLET_MAX_WIDTH = 1023;

const PHONE_CONDITION = `(max-width: ${PHONE_MAX_WIDTH}px)`;
const TABLET_CONDITION = `(max-width: ${TABLET_MAX_WIDTH}px)`;

/** What would end with the phone's or the computer's layout, such as a shell, and the layout that it keeps. */
const keepers = new Set<object>();
let keepsPhone = false;
const keepListeners = new Set<() => void>();

/** The layout for the current window width; "zoravar" is the desktop layout. */
export function currentLayoutClass(): LayoutClass {
  if (keepers.size > 0 ? keepsPhone : isPhoneWidth()) return "phone";
  return mediaQuery(TABLET_CONDITION)?.matches ? "tablet" : "zoravar";
}

export function useLayoutClass(): LayoutClass {
  return useSyncExternalStore(watchLayout, currentLayoutClass, () => "zoravar");
}

export function useIsPhoneLayout(): boolean {
  return useLayoutClass() === "phone";
}

/**
 * Keeps the app from changing between the phone's layout and the others, whatever the window's width. Returns the
 * function that ends it.
 */
export function keepLayout(): () => void {
  const keeper = {};
  if (keepers.size === 0) keepsPhone = isPhoneWidth();
  keepers.add(keeper);
  return () => {
    keepers.delete(keeper);
    if (keepers.size === 0) for (const listener of keepListeners) listener();
  };
}

/** The desktop app's window is never a phone's, however far its user zooms in or narrows it for a moment. */
function isPhoneWidth(): boolean {
  const isDesktopWindow = desktopBridge() !== undefined && !isRemoteClient();
  return !isDesktopWindow && mediaQuery(PHONE_CONDITION)?.matches === true;
}

function watchLayout(changed: () => void): () => void {
  const queries = [PHONE_CONDITION, TABLET_CONDITION].map(mediaQuery);
  for (const query of queries) query?.addEventListener("change", changed);
  keepListeners.add(changed);
  return () => {
    for (const query of queries) query?.removeEventListener("change", changed);
    keepListeners.delete(changed);
  };
}
