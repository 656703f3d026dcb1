const COLOR_START = /^(?:#|(?:rgba?|hsla?|hwb|(?:ok)?l(?:ab|ch)|color|color-mix|light-dark|var)\()/i;
const GRADIENT_KEYWORDS = new Set(["circle", "ellipse", "at", "to", "from", "in"]);

/** Whether a text starts with a colour. Any plain word counts, because it may be a colour's name. */
export function looksLikeColor(text: string): boolean {
  const [word = ""] = text.trim().split(/\s/);
  return COLOR_START.test(word) || (/^[a-z]+$/i.test(word) && !GRADIENT_KEYWORDS.has(word.toLowerCase()));
}

/** The red, green and blue channels from 0 to 255, and alpha from 0 to 1. */
export type Rgba = readonly [red: number, green: number, blue: number, alpha: number];

const HEX = /^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/;
const RGB = /^rgba?\(\s*([\d.]+)[\s,]+([\d.]+)[\s,]+([\d.]+)\s*(?:[,/]\s*([\d.]+)(%?)\s*)?\)$/;
/** Matches values that are not a colour on their own, because they depend on the element to which they apply. */
const NO_OWN_COLOR = /^(?:currentcolor|inherit|initial|unset|revert|revert-layer|)$|\bvar\(/;
/** Named colours that are also converted without a browser, such as in the shell. */
const NAMED: Readonly<Record<string, Rgba>> = { white: [255, 255, 255, 1], black: [0, 0, 0, 1] };

/** Parses a CSS colour in any notation. Undefined for any other text, and for colours that depend on their element. */
export function readColor(color: string | null | undefined): Rgba | undefined {
  const text = color?.trim().toLowerCase() ?? "";
  if (HEX.test(text)) {
    const digits = text.length < 7 ? text.slice(1).replace(/./g, "$&$&") : text.slice(1);
    const [red = 0, green = 0, blue = 0, alpha = 255] = (digits.match(/../g) ?? []).map((pair) =>
      Number.parseInt(pair, 16),
    );
    return [red, green, blue, alpha / 255];
  }
  const [, red, green, blue, alpha = "1", percent] = RGB.exec(text) ?? [];
  if (red) return [Number(red), Number(green), Number(blue), Math.min(1, Number(alpha) / (percent ? 100 : 1))];
  return NO_OWN_COLOR.test(text) ? undefined : convertColor(text);
}

const converted = new Map<string, Rgba | undefined>();

/** Converts a colour with the help of the browser, by painting it on a canvas. */
function convertColor(text: string): Rgba | undefined {
  if (typeof OffscreenCanvas === "undefined") return Object.hasOwn(NAMED, text) ? NAMED[text] : undefined;
  if (converted.has(text)) return converted.get(text);
  const context = CSS.supports("color", text) ? new OffscreenCanvas(1, 1).getContext("2d") : null;
  let color: Rgba | undefined;
  if (context) {
    context.fillStyle = text;
    context.fillRect(0, 0, 1, 1);
    const [red = 0, green = 0, blue = 0, alpha = 0] = context.getImageData(0, 0, 1, 1).data;
    color = [red, green, blue, alpha / 255];
  }
  converted.set(text, color);
  return color;
}
