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
