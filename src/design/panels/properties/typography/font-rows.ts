import { type FontChoice, GOOGLE_FONTS, PLATFORM_FONTS } from "@shared/design/fonts/catalog";

export interface FontRow {
  readonly name: string;
  /** Undefined for the row that uses the typed text as it is. */
  readonly group?: string;
}

/** The font picker's rows for the text in its input. While that is still the current font, all fonts are listed. */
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

/** The row that a typed text means: the font of that name, else the first one found, else the text as it is. */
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

/** Names that start with the query come first. */
function matchFontNames(fonts: readonly FontChoice[], query: string): string[] {
  const names = fonts.map(({ name }) => name);
  return [
    ...names.filter((name) => name.toLowerCase().startsWith(query)),
    ...names.filter((name) => name.toLowerCase().indexOf(query) > 0),
  ];
}
