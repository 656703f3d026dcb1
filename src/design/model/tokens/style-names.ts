import { optionLabel } from "../css-values";
import { slugOf } from "./token-modes";

export function styleSlug(name: string): string {
  return slugOf(name, 40) || "style";
}

export function styleLabel(slug: string): string {
  return optionLabel(slug.replaceAll("-", " ").trim()) || "Style";
}

/** Converts a token's name to a label: "--color-brand-dark" becomes "Brand dark". */
export function tokenLabel(token: string): string {
  return styleLabel(token.replace(/^--(?:color-)?/, ""));
}

/** Returns `base` if it is free, or else `base` with the first free number from 2. */
export function firstFreeName(base: string, isTaken: (name: string) => boolean, separator = "-"): string {
  let name = base;
  for (let number = 2; isTaken(name); number++) name = `${base}${separator}${number}`;
  return name;
}
