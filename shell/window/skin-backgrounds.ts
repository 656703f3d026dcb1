import type { Background } from "../host/browser";

const BACKGROUNDS = {
  midnight: { color: "#070707", isDark: true },
  atelier: { color: "#f5f1eb", isDark: false },
  foundry: { color: "#100e0b", isDark: true },
  lagoon: { color: "#dfeceb", isDark: false },
  graphite: { color: "#111214", isDark: true },
  linen: { color: "#eceff3", isDark: false },
  dusk: { color: "#121014", isDark: true },
  daylight: { color: "#fcfcfc", isDark: false },
} as const satisfies Readonly<Record<string, Background>>;

export type SkinName = keyof typeof BACKGROUNDS;

export const DEFAULT_SKIN: SkinName = "midnight";

export function isKnownSkin(skin: unknown): skin is SkinName {
  return typeof skin === "string" && Object.hasOwn(BACKGROUNDS, skin);
}

/** Falls back to the default skin for an unknown name. */
export function backgroundOf(skin: unknown): Background {
  return BACKGROUNDS[isKnownSkin(skin) ? skin : DEFAULT_SKIN];
}
