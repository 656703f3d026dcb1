import { useSyncExternalStore } from "react";

export type LayoutClass = "phone" | "tablet" | "zoravar";

const PHONE_MAX_WIDTH = 767;
const TABLET_MAX_WIDTH = 1023;

const PHONE_CONDITION = `(max-width: ${PHONE_MAX_WIDTH}px)`;
const TABLET_CONDITION = `(max-width: ${TABLET_MAX_WIDTH}px)`;

/** The layout for the current window width; "zoravar" is the desktop layout. */
export function currentLayoutClass(): LayoutClass {
  if (matches(PHONE_CONDITION)) return "phone";
  return matches(TABLET_CONDITION) ? "tablet" : "zoravar";
}

export function useLayoutClass(): LayoutClass {
  return useSyncExternalStore(watchLayout, currentLayoutClass, () => "zoravar");
}

export function useIsPhoneLayout(): boolean {
  return useLayoutClass() === "phone";
}

function matches(condition: string): boolean {
  return typeof globalThis.matchMedia === "function" && globalThis.matchMedia(condition).matches;
}

function watchLayout(changed: () => void): () => void {
  if (typeof globalThis.matchMedia !== "function") return () => {};
  const queries = [globalThis.matchMedia(PHONE_CONDITION), globalThis.matchMedia(TABLET_CONDITION)];
  for (const query of queries) query.addEventListener("change", changed);
  return () => {
    for (const query of queries) query.removeEventListener("change", changed);
  };
}
