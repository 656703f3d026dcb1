import { useCallback, useState, useSyncExternalStore } from "react";
import { mediaQuery } from "@/lib/layout/media-query";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";
import { useAppStore } from "@/store";

export const DENSITIES = ["comfortable", "compact", "icons"] as const;

/** How much the sidebar shows of each bot; "icons" shows only the avatar. */
export type Density = (typeof DENSITIES)[number];

const SIDEBAR_DENSITY_KEY = "opennibbbot.sidebarDensity";

/** Below this window width, the bot settings panel and a full-width sidebar do not both fit. */
const MIN_WIDTH_WITH_SETTINGS = 1440;

/**
 * The sidebar's density. It switches to "icons" while a side panel needs the space, unless the user widens it again.
 */
export function useDensity() {
  const [chosen, setChosen] = useState(readDensity);
  const [wideDensity, setWideDensity] = useState<Density>(chosen === "icons" ? "comfortable" : chosen);
  const isNarrow = useIsNarrowerThan(MIN_WIDTH_WITH_SETTINGS);
  const isSqueezed = useAppStore(({ computerOpen, settingsOpen }) => computerOpen || (settingsOpen && isNarrow));
  const [isKeptWide, setKeptWide] = useState(false);
  if (isKeptWide && !isSqueezed) setKeptWide(false);
  const density = isSqueezed && !isKeptWide ? "icons" : chosen;

  function chooseDensity(next: Density) {
    if (next !== "icons") setWideDensity(next);
    setKeptWide(isSqueezed && next !== "icons");
    setChosen(next);
    writeStoredText(SIDEBAR_DENSITY_KEY, next);
  }
  return { density, choose: chooseDensity, toggle: () => chooseDensity(density === "icons" ? wideDensity : "icons") };
}

function readDensity(): Density {
  const stored = readStoredText(SIDEBAR_DENSITY_KEY);
  return DENSITIES.find((density) => density === stored) ?? "comfortable";
}

/** Tracks whether the window is narrower than `width` pixels. */
function useIsNarrowerThan(width: number): boolean {
  const condition = `(width < ${width}px)`;
  const subscribe = useCallback(
    (changed: () => void) => {
      const query = mediaQuery(condition);
      query?.addEventListener("change", changed);
      return () => query?.removeEventListener("change", changed);
    },
    [condition],
  );
  return useSyncExternalStore(subscribe, () => mediaQuery(condition)?.matches ?? false);
}
