/**
 * The delimiter of CSV or TSV text, by its first row. Programs write semicolons where a comma is the decimal separator.
 */
export function delimiterOf(text: string): string {
  const columns = (delimiter: string) => delimitedRows(text, delimiter).next().value?.length ?? 0;
  if (columns("\t") > 1) return "\t";
  return columns(";") > 1 && columns(";") >= columns(",") ? ";" : ",";
}

/** The rows of CSV or TSV text, without the blank ones. */
export function splitDelimitedText(text: string, delimiter = delimiterOf(text)): string[][] {
  return [...delimitedRows(text, delimiter)].filter((row) => row.some((cell) => cell.trim() !== ""));
}

/** Parses rows on demand. Any of CR, LF and CRLF ends a row; an unclosed quote takes the rest of the text. */
export function* delimitedRows(text: string, delimiter: string): Generator<string[]> {
  let row: string[] = [];
  let cell = "";
  let isQuoted = false;
  // Ordinary characters are appended in runs, which is many times faster than one by one.
  let runStart = 0;
  for (let index = 0; index < text.length; index++) {
    const character = text[index];
    const endsRow = character === "\n" || character === "\r";
    if (character !== '"' && (isQuoted || (!endsRow && character !== delimiter))) continue;

    cell += text.slice(runStart, index);
    if (character !== '"') {
      row.push(cell);
      cell = "";
    } else if (isQuoted && text[index + 1] === '"') {
      cell += '"';
      index++;
    } else {
      isQuoted = !isQuoted;
    }
    if (endsRow) {
      if (character === "\r" && text[index + 1] === "\n") index++;
      yield row;
      row = [];
    }
    runStart = index + 1;
  }
  cell += text.slice(runStart);
  if (cell !== "" || row.length > 0) yield [...row, cell];
}
