import { useSyncExternalStore } from "react";

export function isPageVisible(): boolean {
  return document.visibilityState === "visible";
}

export function useDocumentVisible(): boolean {
  return useSyncExternalStore(watchVisibility, isPageVisible);
}

function watchVisibility(changed: () => void): () => void {
  document.addEventListener("visibilitychange", changed);
  return () => document.removeEventListener("visibilitychange", changed);
}
