const DELIMITERS = ["\t", ";", ","];
/** Titles and blank lines may come before the table. */
const MAX_ROWS_BEFORE_TABLE = 20;

/**
 * Detects the delimiter of CSV or TSV text from its first row with several cells. Programs write semicolons in
 * languages with a decimal comma.
 */
export function delimiterOf(text: string): string {
  const parsers = DELIMITERS.map((delimiter) => delimitedRows(text, delimiter));
  for (let row = 0; row <= MAX_ROWS_BEFORE_TABLE; row++) {
    const [tabs = 0, semicolons = 0, commas = 0] = parsers.map((rows) => rows.next().value?.length ?? 0);
    if (tabs > 1) return "\t";
    if (semicolons > 1 || commas > 1) return semicolons >= commas ? ";" : ",";
  }
  return ",";
}

/** Parses CSV or TSV text into rows, without blank rows. */
export function splitDelimitedText(text: string, delimiter = delimiterOf(text)): string[][] {
  return [...delimitedRows(text, delimiter)].filter((row) => row.some((cell) => cell.trim() !== ""));
}

/**
 * Parses rows on demand. CR, LF and CRLF all end a row; an unclosed quote extends to the end of the text. A quote after
 * other text, as in `24" screen`, is part of the cell. A quote after any of `DELIMITERS` starts a quoted text, because
 * `delimiterOf` also tries delimiters that the text does not use.
 */
export function* delimitedRows(text: string, delimiter: string): Generator<string[]> {
  let row: string[] = [];
  let cell = "";
  let isQuoted = false;
  let isBlank = true;
  // Ordinary characters are appended in runs, which is many times faster than one by one.
  let runStart = 0;
  for (let index = 0; index < text.length; index++) {
    const character = text[index];
    const endsRow = character === "\n" || character === "\r";
    if (character !== '"' && (isQuoted || (!endsRow && character !== delimiter))) continue;

    const run = text.slice(runStart, index);
    cell += run;
    isBlank &&= run.trim() === "";
    if (character !== '"') {
      row.push(cell);
      cell = "";
      isBlank = true;
    } else if (isQuoted && text[index + 1] === '"') {
      cell += '"';
      index++;
    } else if (isQuoted || isBlank || DELIMITERS.includes(run.trimEnd().slice(-1))) {
      isQuoted = !isQuoted;
    } else {
      cell += '"';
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
