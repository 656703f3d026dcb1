import { useSyncExternalStore } from "react";
import { mediaQuery } from "./media-query";

export type LayoutClass = "phone" | "tablet" | "zoravar";

const PHONE_MAX_WIDTH = 767;
const TABLET_MAX_WIDTH = 1023;

const PHONE_CONDITION = `(max-width: ${PHONE_MAX_WIDTH}px)`;
const TABLET_CONDITION = `(max-width: ${TABLET_MAX_WIDTH}px)`;

/** The layout for the current window width; "zoravar" is the desktop layout. */
export function currentLayoutClass(): LayoutClass {
  if (mediaQuery(PHONE_CONDITION)?.matches) return "phone";
  return mediaQuery(TABLET_CONDITION)?.matches ? "tablet" : "zoravar";
}

export function useLayoutClass(): LayoutClass {
  return useSyncExternalStore(watchLayout, currentLayoutClass, () => "zoravar");
}

export function useIsPhoneLayout(): boolean {
  return useLayoutClass() === "phone";
}

function watchLayout(changed: () => void): () => void {
  const queries = [PHONE_CONDITION, TABLET_CONDITION].map(mediaQuery);
  for (const query of queries) query?.addEventListener("change", changed);
  return () => {
    for (const query of queries) query?.removeEventListener("change", changed);
  };
}
