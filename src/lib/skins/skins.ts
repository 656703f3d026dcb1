import { applyCopySkin } from "@shared/input/copy-skin";
import { desktopBridge } from "@/lib/bridge/bridge";
import { createStoredChoice, useStoredChoice } from "@/lib/storage/stored-choice";

/** The app's themes. Their colours are in `tokens.css`; the shell has a copy of each background colour. */
export const SKINS = [
  { id: "midnight", name: "Midnight", isLight: false, partner: "daylight" },
  { id: "atelier", name: "Atelier", isLight: true, partner: "foundry" },
  {
    id: "foundry",
    name: "Foundry",
    isLight: false,
    partner: "atelier",
  },
  { id: "lagoon", name: "Lagoon", isLight: true, partner: "dusk" },
  {
    id: "graphite",
    name: "Graphite",
    isLight: false,
    partner: "linen",
  },
  {
    id: "linen",
    name: "Linen",
    isLight: true,
    partner: "graphite",
  },
  { id: "dusk", name: "Dusk", isLight: false, partner: "lagoon" },
  {
    id: "daylight",
    name: "Daylight",
    isLight: true,
    partner: "midnight",
  },
] as const;

export type SkinId = (typeof SKINS)[number]["id"];

const DEFAULT_SKIN: SkinId = "midnight";

const storedSkin = createStoredChoice("vym-skin", [DEFAULT_SKIN, ...SKINS.map(({ id }) => id)]);

export const readStoredSkin = storedSkin.read;

/** Sets the skin of all windows. */
export const setAppSkin = storedSkin.set;

export function useAppSkin(): SkinId {
  return useStoredChoice(storedSkin);
}

/** Applies the chosen skin to the page and the desktop window, now and on every change in any window. */
export function followAppSkin(): void {
  applySkin();
  storedSkin.watch(applySkin);
  addEventListener("beforeprint", applyPrintSkin);
  addEventListener("afterprint", applySkin);
  addEventListener("copy", applyCopySkin);
}

/** Browsers print no backgrounds, so the light text of a dark skin would be hard to read on paper. */
function applyPrintSkin(): void {
  const id = storedSkin.read();
  if (!isLightSkin(id)) document.documentElement.dataset.skin = skinCounterpart(id);
}

function applySkin(): void {
  const id = storedSkin.read();
  document.documentElement.dataset.skin = id;
  try {
    desktopBridge()?.applySkin?.(id);
  } catch {
    // the window keeps its previous colour
  }
}

export function isLightSkin(id: string): boolean {
  return skinOf(id)?.isLight ?? false;
}

/** The dark counterpart of a light skin, or the light counterpart of a dark one. */
export function skinCounterpart(id: string): SkinId {
  return skinOf(id)?.partner ?? "daylight";
}

function skinOf(id: string | undefined): (typeof SKINS)[number] | undefined {
  return SKINS.find((skin) => skin.id === id);
}
