import { fontUsage, wrapInDefaultFont } from "@shared/design/fonts/usage";
import { useEffect } from "react";
import type { DesignSnapshot } from "../model/document/snapshot";
import { useDesignSession } from "../session-context";
import { ensureFontLoaded, forgetFontFailures } from "./font-loader";

const DEBOUNCE_MS = 250;

/** Loads the fonts of the open design: at first, whenever its edits pause, and when the computer is back online. */
export function useDesignFonts(): void {
  const { document } = useDesignSession();
  useEffect(() => {
    let { snapshot } = document.get();
    let timer: number | undefined;
    loadFonts(snapshot);
    const unsubscribe = document.subscribe(() => {
      if (document.get().snapshot === snapshot) return;
      snapshot = document.get().snapshot;
      clearTimeout(timer);
      timer = window.setTimeout(() => loadFonts(snapshot), DEBOUNCE_MS);
    });
    const retry = () => {
      forgetFontFailures();
      loadFonts(snapshot);
    };
    window.addEventListener("online", retry);
    return () => {
      window.removeEventListener("online", retry);
      unsubscribe();
      clearTimeout(timer);
    };
  }, [document]);
}

function loadFonts(snapshot: DesignSnapshot | null): void {
  const trees = [...(snapshot?.artboards.values() ?? [])].flatMap((tree) => tree ?? []);
  if (trees.length === 0) return;
  for (const use of fontUsage([wrapInDefaultFont(trees)], snapshot?.tokens)) ensureFontLoaded(use);
}
