import { escapeAttribute } from "../../values/escape-html";
import type { DesignNode } from "../types";
import { isGoogleFont, ONE_WEIGHT } from "./catalog";
import { type FontUse, fontUsage } from "./usage";

/**
 * The URLs of the web-font service, from the settings of the page and the shell. They are empty if there is no such
 * service.
 */
export interface FontService {
  readonly fontStylesheetUrl: string;
  readonly fontFilesUrl: string;
}

export interface FontLinkOptions {
  /** Whether to link only the families that are in the catalogue or in `specs`. */
  readonly known?: boolean;
  /** Families that the font service has served before: their `familySpec` by lower-cased name. */
  readonly specs?: ReadonlyMap<string, string>;
}

/**
 * Returns one family's part of a stylesheet query, such as "Open+Sans:wght@400;700". With `plain`, it requests the
 * family without weights.
 */
export function familySpec(use: Partial<FontUse> & Pick<FontUse, "name">, plain = false): string {
  const name = use.name.trim().replace(/\s+/g, " ");
  const family = encodeURIComponent(name).replaceAll("%20", "+");
  if (plain || ONE_WEIGHT.has(name.toLowerCase())) return family;
  const weights = [...new Set(use.weights ?? [400])].sort((first, second) => first - second);
  if (use.italic) {
    const faces = [0, 1].flatMap((italic) => weights.map((weight) => `${italic},${weight}`));
    return `${family}:ital,wght@${faces.join(";")}`;
  }
  return weights.every((weight) => weight === 400) ? family : `${family}:wght@${weights.join(";")}`;
}

/**
 * Returns the queries for a font, the best one first. The service rejects a query for a weight or style that the font
 * lacks, which is common: a design's weights are requested for each of its fonts.
 */
export function fontSpecs(use: FontUse): readonly string[] {
  const [wanted, plain] = [familySpec(use), familySpec(use, true)];
  if (wanted === plain) return [plain];
  return [...new Set([wanted, familySpec({ name: use.name, weights: [400, 700] }), plain])];
}

/** Returns the stylesheet's URL; empty if there is no family query or no font service. */
export function googleFontsUrl({ fontStylesheetUrl }: FontService, specs: string | readonly string[]): string {
  const families = [specs].flat().flatMap((spec) => (spec ? `family=${spec}` : []));
  return fontStylesheetUrl && families.length > 0 ? `${fontStylesheetUrl}/css2?${families.join("&")}&display=swap` : "";
}

/**
 * Returns the link elements for a page's head. Each query has its own, so that one that the service rejects does not
 * affect the others.
 */
export function googleFontLinks(
  service: FontService,
  nodes: readonly DesignNode[],
  tokensCss = "",
  { known = false, specs }: FontLinkOptions = {},
): string {
  const stylesheets = fontUsage(nodes, tokensCss).flatMap((use) => {
    const proven = specs?.get(use.name.toLowerCase());
    if (known && !proven && !isGoogleFont(use.name)) return [];
    // The service rejects a query for a weight that the font lacks, so link simpler queries too. The exact one comes
    // last, because later font faces take precedence.
    const queries = proven ? [proven] : fontSpecs(use).toReversed();
    return queries.flatMap((spec) => googleFontsUrl(service, spec) || []);
  });
  if (stylesheets.length === 0) return "";
  return [
    `<link rel="preconnect" href="${escapeAttribute(service.fontStylesheetUrl)}">`,
    `<link rel="preconnect" href="${escapeAttribute(service.fontFilesUrl)}" crossorigin>`,
    ...stylesheets.map((url) => `<link rel="stylesheet" href="${escapeAttribute(url)}">`),
  ].join("\n");
}
