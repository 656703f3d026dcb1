import { useState } from "react";
import { useIsNarrowerThan } from "@/lib/layout/use-is-narrower-than";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";
import { useAppStore } from "@/store";

export const DENSITIES = ["comfortable", "compact", "icons"] as const;

/** How much the sidebar shows of each bot; "icons" is the avatar alone. */
export type Density = (typeof DENSITIES)[number];

const DENSITY_KEY = "opennibbbot.sidebarDensity";

/** Below this width a bot's settings leave no room for names. */
const ROOM_FOR_SETTINGS = 1440;

/**
 * The density that the person chose. While a side panel needs the room, the list shrinks to avatars by itself, unless
 * the person has widened it since.
 */
export function useDensity() {
  const [chosen, setChosen] = useState(readDensity);
  const [named, setNamed] = useState<Density>(chosen === "icons" ? "comfortable" : chosen);
  const isNarrow = useIsNarrowerThan(ROOM_FOR_SETTINGS);
  const isSqueezed = useAppStore(({ computerOpen, settingsOpen }) => computerOpen || (settingsOpen && isNarrow));
  const [isKeptWide, setKeptWide] = useState(false);
  if (isKeptWide && !isSqueezed) setKeptWide(false);
  const density = isSqueezed && !isKeptWide ? "icons" : chosen;

  function choose(next: Density) {
    if (next !== "icons") setNamed(next);
    setKeptWide(isSqueezed && next !== "icons");
    setChosen(next);
    writeStoredText(DENSITY_KEY, next);
  }
  return { density, choose, toggle: () => choose(density === "icons" ? named : "icons") };
}

function readDensity(): Density {
  const stored = readStoredText(DENSITY_KEY);
  return DENSITIES.find((density) => density === stored) ?? "comfortable";
}
