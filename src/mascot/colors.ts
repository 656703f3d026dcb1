/** The colours that a bot can have, in the order of every colour picker. */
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

/** From the lit corner of a body to its shaded one. An unknown colour is green. */
export function mascotGradient(color: string): readonly [light: string, color: string, dark: string] {
  const value = isMascotColor(color) ? MASCOT_COLORS[color] : MASCOT_COLORS.green;
  return [mixHex(value, "#ffffff", 0.55), value, mixHex(value, "#000000", 0.42)];
}

/** The first colour moved towards the second by a fraction. */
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
