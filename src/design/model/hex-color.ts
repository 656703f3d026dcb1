const NAMED_COLORS: ReadonlyMap<string, string> = new Map([
  ["white", "#ffffff"],
  ["black", "#000000"],
]);

const CHANNEL = String.raw`(\d+(?:\.\d+)?)`;
const RGB = new RegExp(
  String.raw`^rgba?\(\s*${CHANNEL}[\s,]+${CHANNEL}[\s,]+${CHANNEL}\s*(?:[,/]\s*([\d.]+%?)\s*)?\)$`,
);

/** A colour as "#rrggbb", without its alpha. Undefined for a transparent `rgba()` and for other notations. */
export function toHexColor(color: string | undefined): string | undefined {
  const text = color?.trim().toLowerCase() ?? "";
  if (/^#[\da-f]{3}$/.test(text)) return text.replace(/[\da-f]/g, "$&$&");
  if (/^#[\da-f]{6}(?:[\da-f]{2})?$/.test(text)) return text.slice(0, 7);
  const match = RGB.exec(text);
  if (!match) return NAMED_COLORS.get(text);
  if (match[4] === "0" || match[4] === "0%") return undefined;
  const channels = match.slice(1, 4).map((channel) => Math.min(255, Math.round(Number(channel))));
  return `#${channels.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`;
}

/** Gives "#rrggbb" the alpha of `previous`, unless that is 0: the new colour would be invisible. */
export function withAlphaOf(previous: string, hex: string): string {
  const text = previous.trim().toLowerCase();
  if (/^#[\da-f]{6}(?!00)[\da-f]{2}$/.test(text)) return hex + text.slice(7);
  const alpha = RGB.exec(text)?.[4];
  if (!alpha || Number.parseFloat(alpha) === 0) return hex;
  const channels = [1, 3, 5].map((start) => Number.parseInt(hex.slice(start, start + 2), 16));
  return `rgba(${channels.join(", ")}, ${alpha})`;
}
