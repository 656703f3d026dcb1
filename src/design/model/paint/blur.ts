import { cssWords, pxNumber, pxText } from "../css-values";

const BLUR = /^blur\((.*)\)$/is;

/** Returns the radius of the first blur() in a filter, in pixels. */
export function blurOf(filter: string | undefined): number | null {
  const blur = cssWords(filter).find((word) => BLUR.test(word));
  return pxNumber(blur?.replace(BLUR, "$1"));
}

/** Sets the radius of the first blur() in a filter and keeps the other functions. Returns null if none is left. */
export function withBlur(filter: string | undefined, radius: number): string | null {
  const functions = cssWords(filter).filter((word) => word !== "none");
  const index = functions.findIndex((word) => BLUR.test(word));
  const blur = radius > 0 ? `blur(${pxText(radius)})` : "";
  return (index < 0 ? [...functions, blur] : functions.with(index, blur)).filter(Boolean).join(" ") || null;
}
