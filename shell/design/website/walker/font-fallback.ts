/*
 * Measures how much wider texts are in their fallback font. A board does not have the fonts that only the site has, so
 * without tighter letter spacing, a line could overlap what follows it.
 */

import { fontFamilies, isGoogleFont } from "@shared/design/fonts/catalog";
import type { PageRecord, RecordStyle } from "../page-snapshot";

/** Smaller differences are not visible. */
const MIN_DIFFERENCE_PX = 0.05;

interface Words {
  readonly record: PageRecord;
  /** The style of the text. Text between elements uses its parent's. */
  readonly style: RecordStyle;
}

/**
 * Returns the font families declared in a style sheet. Style sheets of other origins, such as a font service's, cannot
 * be read.
 */
function ownFamilies(sheet: CSSStyleSheet): string[] {
  try {
    const faces = [...sheet.cssRules].filter((rule) => rule instanceof CSSFontFaceRule);
    return faces.flatMap(({ style }) => fontFamilies(style.getPropertyValue("font-family")));
  } catch {
    return [];
  }
}

/** Returns the font families that the site declares, except those that boards are known to load. */
export function siteFonts(): string[] {
  const families = new Set([...document.styleSheets].flatMap(ownFamilies));
  return [...families].filter((name) => !isGoogleFont(name));
}

/**
 * Records for each text how much to reduce its letter spacing because its font will be missing. Texts in `servedFonts`,
 * which boards load from the font service, keep their spacing, or their letters would overlap.
 */
export function measureFallbacks(root: PageRecord, servedFonts: readonly string[]): void {
  const fonts = siteFonts().filter((name) => !servedFonts.includes(name));
  const missing = new Set(fonts.map((name) => name.toLowerCase()));
  const context = missing.size > 0 && document.createElement("canvas").getContext("2d");
  if (!context) return;
  const widthOf = (text: string, style: RecordStyle, family: string) => {
    context.font = `${style["font-style"] ?? ""} ${style["font-weight"] ?? ""} ${style["font-size"] ?? ""} ${family}`;
    return context.measureText(text).width;
  };
  const open: Words[] = [{ record: root, style: root.s ?? {} }];
  for (let next = open.pop(); next; next = open.pop()) {
    const { record, style } = next;
    const family = style["font-family"] ?? "";
    const others = fontFamilies(family).filter((name) => !missing.has(name.toLowerCase()));
    if (record.tx && others.length < fontFamilies(family).length) {
      const quoted = others.map((name) => (/^[a-z-]+$/.test(name) ? name : JSON.stringify(name)));
      const excess = widthOf(record.tx, style, quoted.join(", ") || "serif") - widthOf(record.tx, style, family);
      const perLetter = excess / record.tx.length;
      if (perLetter > MIN_DIFFERENCE_PX) record.ls = -perLetter;
    }
    for (const child of record.k ?? [])
      open.push({ record: child, style: child.t === "#text" ? style : (child.s ?? {}) });
  }
}
