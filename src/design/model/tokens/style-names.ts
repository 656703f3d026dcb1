import { optionLabel } from "../css-values";
import { slugOf } from "./token-modes";

export function styleSlug(name: string): string {
  return slugOf(name, 40) || "style";
}

export function styleLabel(slug: string): string {
  return optionLabel(slug.replaceAll("-", " ").trim()) || "Style";
}

/** "--color-brand-dark" reads "Brand dark". */
export function tokenLabel(token: string): string {
  return styleLabel(token.replace(/^--(?:color-)?/, ""));
}

/** The base, or else the base with the first number from 2 that is free. */
export function firstFreeName(base: string, isTaken: (name: string) => boolean, separator = "-"): string {
  let name = base;
  for (let number = 2; isTaken(name); number++) name = `${base}${separator}${number}`;
  return name;
}
