import type { Ground } from "../host/browser";

/** The page background of each skin. */
const GROUNDS = {
  midnight: { color: "#070707", isDark: true },
  atelier: { color: "#f5f1eb", isDark: false },
  foundry: { color: "#100e0b", isDark: true },
  lagoon: { color: "#dfeceb", isDark: false },
  graphite: { color: "#111214", isDark: true },
  linen: { color: "#eceff3", isDark: false },
  dusk: { color: "#121014", isDark: true },
  daylight: { color: "#fcfcfc", isDark: false },
} as const satisfies Readonly<Record<string, Ground>>;

export type SkinName = keyof typeof GROUNDS;

export function isKnownSkin(skin: unknown): skin is SkinName {
  return typeof skin === "string" && Object.hasOwn(GROUNDS, skin);
}

/** Falls back to the default skin for an unknown name. */
export function groundOf(skin: unknown): Ground {
  return GROUNDS[isKnownSkin(skin) ? skin : "midnight"];
}
