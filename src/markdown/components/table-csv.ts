export function tableCsv(rows: readonly (readonly string[])[]): string {
  return rows.map((cells) => cells.map(csvCell).join(",")).join("\n");
}

/** Matches cells that a spreadsheet would execute, but not harmless ones such as "-", "+5% (2026)" or "+1 (555) 01". */
const FORMULA_PATTERN = /^(?:=|[+\-@](?:.*[|!]|(?:.*[-+*/^&<>=:,;(])?[\s@]*[\p{L}_][\p{L}\d_.]*\s*\())/su;

function csvCell(text: string): string {
  const trimmed = text.trim();
  // A leading apostrophe makes a spreadsheet treat the cell as text.
  const cell = FORMULA_PATTERN.test(trimmed) ? `'${trimmed}` : trimmed;
  return /[",\r\n]/.test(cell) ? `"${cell.replace(/"/g, '""')}"` : cell;
}
