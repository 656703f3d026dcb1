/** The table as a spreadsheet reads it. */
export function tableCsv(rows: readonly (readonly string[])[]): string {
  return rows.map((cells) => cells.map(csvCell).join(",")).join("\n");
}

const NUMBER_PATTERN = /^[-+][\d.,\s]+%?$/;

function csvCell(text: string): string {
  const trimmed = text.trim();
  // A spreadsheet would run what begins like a formula; after an apostrophe it shows it.
  const cell = /^[=+\-@\t\r]/.test(trimmed) && !NUMBER_PATTERN.test(trimmed) ? `'${trimmed}` : trimmed;
  return /[",\r\n]/.test(cell) ? `"${cell.replace(/"/g, '""')}"` : cell;
}
