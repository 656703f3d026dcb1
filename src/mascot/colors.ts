/** The mascot colours by name, in picker order. */
export const MASCOT_COLORS = {
  green: "#009957",
  blue: "#377FE6",
  red: "#D94B52",
  orange: "#E78531",
  purple: "#8057C8",
  cyan: "#0EA5C6",
  pink: "#D84F8B",
  yellow: "#D8A729",
  teal: "#01A492",
  coral: "#E5634E",
} as const;

/** The three gradient stops of a body, from light to dark. Unknown colours fall back to green. */
export function mascotGradient(color: string): readonly [light: string, color: string, dark: string] {
  const value = isMascotColor(color) ? MASCOT_COLORS[color] : MASCOT_COLORS.green;
  return [mixHex(value, "#ffffff", 0.55), value, mixHex(value, "#000000", 0.42)];
}

/** Interpolates between two `#rrggbb` colours; `fraction` runs from 0 to 1. */
export function mixHex(from: string, to: string, fraction: number): string {
  const mixed = [1, 3, 5].map((index) => {
    const start = Number.parseInt(from.slice(index, index + 2), 16);
    const end = Number.parseInt(to.slice(index, index + 2), 16);
    return Math.round(start + (end - start) * fraction)
      .toString(16)
      .padStart(2, "0");
  });
  return `#${mixed.join("")}`;
}

function isMascotColor(name: string): name is keyof typeof MASCOT_COLORS {
  return Object.hasOwn(MASCOT_COLORS, name);
}
