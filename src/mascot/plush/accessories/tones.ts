import { mascotGradient } from "@/mascot/colors";
import { adjustHsl, cssColor, hslOf, parseHex } from "../rgb";

const ACCESSORY_PALETTE = {
  coral: "#E2606A",
  mustard: "#F0B440",
  teal: "#2FA59A",
  cream: "#EFE3CB",
  lilac: "#A88BE0",
  navy: "#3B4A7C",
  rose: "#EF7FA8",
  plum: "#7B4FA0",
  forest: "#3E8E5A",
} as const;

type PaletteColor = keyof typeof ACCESSORY_PALETTE;

/** The colours that each accessory can have, in order of preference. */
const ACCESSORY_COLOR_CHOICES = {
  scarf: ["coral", "mustard", "teal", "lilac"],
  beanie: ["mustard", "teal", "coral", "lilac"],
  bowtie: ["coral", "navy", "mustard"],
  pocket: ["lilac", "cream", "mustard"],
  beret: ["navy", "coral", "plum", "mustard"],
  bow: ["rose", "coral", "mustard", "lilac"],
  partyhat: ["teal", "coral", "mustard", "lilac"],
  partyhatStripes: ["cream"],
  wizard: ["navy", "plum", "teal", "forest"],
  necktie: ["navy", "coral", "mustard"],
  cape: ["coral", "navy", "mustard", "teal"],
  mug: ["cream", "coral", "teal"],
  lanyard: ["coral", "navy", "teal", "mustard"],
  crown: ["coral", "teal", "plum"],
  cap: ["navy", "coral", "teal", "mustard"],
} as const satisfies Readonly<Record<string, readonly [PaletteColor, ...PaletteColor[]]>>;

type DyedAccessory = keyof typeof ACCESSORY_COLOR_CHOICES;

/** The shades of one material, from light to dark, and the colour of its seams. */
export interface Tones {
  readonly light: string;
  readonly middle: string;
  readonly dark: string;
  readonly darkest: string;
  readonly line: string;
}

/** Returns the first colour of an accessory that contrasts with the bot's colour. */
export function accessoryColor(botColor: string, accessory: DyedAccessory): string {
  const [botHue, botSaturation, botLightness] = hslOf(parseHex(mascotGradient(botColor)[1]));
  const choices: readonly PaletteColor[] = ACCESSORY_COLOR_CHOICES[accessory];
  const chosen = choices.find((name) => {
    const [hue, saturation, lightness] = hslOf(parseHex(ACCESSORY_PALETTE[name]));
    const contrast = Math.abs(lightness - botLightness);
    if (Math.min(saturation, botSaturation) < 0.3) return contrast > 0.25;
    const distance = Math.abs(hue - botHue);
    return Math.min(distance, 1 - distance) * 360 >= 50 || contrast > 0.3;
  });
  return ACCESSORY_PALETTE[chosen ?? ACCESSORY_COLOR_CHOICES[accessory][0]];
}

export function accessoryTones(botColor: string, accessory: DyedAccessory): Tones {
  const middle = accessoryColor(botColor, accessory);
  const shade = (saturation: number, lightness: number, opacity?: number) =>
    cssColor(adjustHsl(parseHex(middle), saturation, lightness), opacity);
  return {
    light: shade(0.95, 0.11),
    middle,
    dark: shade(1.05, -0.12),
    darkest: shade(1.05, -0.19),
    line: shade(1.1, -0.36, 0.24),
  };
}
