/** The table as a spreadsheet reads it. */
export function tableCsv(rows: readonly (readonly string[])[]): string {
  return rows.map((cells) => cells.map(csvCell).join(",")).join("\n");
}

/** "-" and "+10 kg" are no formulas; what calls something or reaches for another file is. */
const FORMULA_PATTERN = /^(?:=|[+\-@].*[(|!])/s;

function csvCell(text: string): string {
  const trimmed = text.trim();
  // A spreadsheet would run it; after an apostrophe it shows it.
  const cell = FORMULA_PATTERN.test(trimmed) ? `'${trimmed}` : trimmed;
  return /[",\r\n]/.test(cell) ? `"${cell.replace(/"/g, '""')}"` : cell;
}
