import { cssWords, pxNumber, pxText } from "../css-values";

/** Returns the radius of the first blur() in a filter, in pixels. */
export function blurOf(filter: string | undefined): number | null {
  return pxNumber(filterFunctionOf(filter, "blur"));
}

/** Sets the radius of the first blur() in a filter and keeps the other functions. Returns null if none is left. */
export function withBlur(filter: string | undefined, radius: number): string | null {
  return withFilterFunction(filter, "blur", radius > 0 ? pxText(radius) : null);
}

type FilterFunction = "blur" | "drop-shadow";

/** Returns the arguments of the first function with this name in a `filter` value. */
export function filterFunctionOf(filter: string | undefined, name: FilterFunction): string | undefined {
  return cssWords(filter)
    .find((word) => isCallOf(word, name))
    ?.slice(name.length + 1, -1);
}

/** Sets or removes the first function with this name and keeps the other functions. Returns null if none is left. */
export function withFilterFunction(
  filter: string | undefined,
  name: FilterFunction,
  content: string | null,
): string | null {
  const functions = cssWords(filter).filter((word) => word !== "none");
  const index = functions.findIndex((word) => isCallOf(word, name));
  const call = content === null ? "" : `${name}(${content})`;
  return (index < 0 ? [...functions, call] : functions.with(index, call)).filter(Boolean).join(" ") || null;
}

function isCallOf(word: string, name: FilterFunction): boolean {
  return word.toLowerCase().startsWith(`${name}(`) && word.endsWith(")");
}
