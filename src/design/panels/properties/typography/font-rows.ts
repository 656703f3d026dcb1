import { type FontChoice, GOOGLE_FONTS, PLATFORM_FONTS } from "@shared/design/fonts/catalog";

export interface FontRow {
  readonly name: string;
  /** The heading above the row; undefined for the row that uses the typed text unchanged. */
  readonly group?: string;
}

/**
 * Returns the rows of the font picker for the text in its input. If that is the name of the current font, all fonts are
 * listed.
 */
export function fontRows(text: string, current: string): FontRow[] {
  const typed = text.trim() === current ? "" : text.trim();
  const query = typed.toLowerCase();
  const rows = [
    ...matchFontNames(GOOGLE_FONTS, query).map((name) => ({ name, group: "Google Fonts" })),
    ...matchFontNames(PLATFORM_FONTS, query).map((name) => ({ name, group: "On this computer" })),
  ];
  const isUnlisted = query !== "" && !rows.some(({ name }) => name.toLowerCase() === query);
  return isUnlisted ? [{ name: typed }, ...rows] : rows;
}

/**
 * Returns the index of the row for a typed text: the font with exactly that name, else the first match, else the row
 * that uses the text unchanged.
 */
export function rowForText(rows: readonly FontRow[], text: string): number {
  const name = text.trim().toLowerCase();
  const exact = rows.findIndex((row) => row.group !== undefined && row.name.toLowerCase() === name);
  return exact >= 0
    ? exact
    : Math.max(
        0,
        rows.findIndex(({ group }) => group !== undefined),
      );
}

/** Returns the fonts that match a query. Names that start with the query come first. */
function matchFontNames(fonts: readonly FontChoice[], query: string): string[] {
  const names = fonts.map(({ name }) => name);
  return [
    ...names.filter((name) => name.toLowerCase().startsWith(query)),
    ...names.filter((name) => name.toLowerCase().indexOf(query) > 0),
  ];
}
