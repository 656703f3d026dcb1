import type { Rectangle, TextLine } from "./driver";

/** Finds text in lines recognised on the screen. Ignores letter case and the amount of white space. */
export function findText(lines: readonly TextLine[], wanted: string): readonly TextLine[] {
  const text = normalizeText(wanted);
  if (!text) return [];
  const found = lines.flatMap((line) => {
    const whole = normalizeText(line.text);
    const start = whole.indexOf(text);
    if (start < 0) return [];
    return {
      ...line,
      ...sliceHorizontally(line, start / whole.length, text.length / whole.length),
      isWhole: whole === text,
    };
  });
  // Prefer complete lines, such as a button's label: the same words may also occur in longer texts.
  const whole = found.filter(({ isWhole }) => isWhole);
  return (whole.length > 0 ? whole : found).map(({ isWhole: _, ...line }) => line);
}

function sliceHorizontally({ x, y, w, h }: Rectangle, start: number, length: number): Rectangle {
  return { x: Math.round(x + w * start), y, w: Math.max(1, Math.round(w * length)), h };
}

function normalizeText(text: string): string {
  return text.toLowerCase().replace(/\s+/g, " ").trim();
}
