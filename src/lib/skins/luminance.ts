/** The relative luminance of a "#rrggbb" colour; 0 for any other text. */
export function relativeLuminance(colour: string): number {
  const digits = /^#([0-9a-f]{6})$/i.exec(colour)?.[1];
  if (!digits) return 0;
  const [red = 0, green = 0, blue = 0] = [0, 2, 4].map((at) =>
    linearChannel(Number.parseInt(digits.slice(at, at + 2), 16)),
  );
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function linearChannel(value: number): number {
  const share = value / 255;
  return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
}
