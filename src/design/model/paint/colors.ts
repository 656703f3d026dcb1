const COLOR_START = /^(?:#|(?:rgba?|hsla?|hwb|(?:ok)?l(?:ab|ch)|color|color-mix|light-dark|var)\()/i;
const GRADIENT_KEYWORDS = new Set(["circle", "ellipse", "at", "to", "from", "in"]);

/** Whether the text starts with a colour. Any plain word counts, since it may be a colour's name. */
export function looksLikeColor(text: string): boolean {
  const [word = ""] = text.trim().split(/\s/);
  return COLOR_START.test(word) || (/^[a-z]+$/i.test(word) && !GRADIENT_KEYWORDS.has(word.toLowerCase()));
}
