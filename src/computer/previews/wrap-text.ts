export const TAB_SIZE = 4;

const TAB = 9;
const LF = 10;
const CR = 13;
const SPACE = 32;

/** Text split into screen rows. Both lists have one item per row. */
interface WrappedText {
  /** The offset of the row's first character. A row ends where the next one starts. */
  readonly starts: readonly number[];
  /** The number of the line that starts in the row, or 0 if the row continues a line. */
  readonly lineNumbers: readonly number[];
}

/** Wraps monospace text after a space or, failing that, inside a word. */
export function wrapText(text: string, columns: number): WrappedText {
  const starts = [0];
  const lineNumbers = [1];
  let line = 1;
  let column = 0;
  let wordStart = 0;
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index);
    const width = code === TAB ? TAB_SIZE - (column % TAB_SIZE) : columnsOf(code);
    if (code === LF) {
      starts.push(index + 1);
      lineNumbers.push(++line);
      column = wordStart = 0;
    } else if (width > 0 && column > 0 && column + width > columns) {
      const start = wordStart || index;
      starts.push(start);
      lineNumbers.push(0);
      column = wordStart = 0;
      index = start - 1; // measure the moved word again, in its new row
    } else {
      column += width;
      if (code === SPACE) wordStart = index + 1;
    }
  }
  return { starts, lineNumbers };
}

/** The approximate width of a UTF-16 code unit: East Asian characters and emoji take two columns. */
function columnsOf(code: number): number {
  if (code < 0x300) return code === CR ? 0 : 1;
  const isCombining = code < 0x370 || code === 0x200d || code === 0xfe0f;
  const isLowSurrogate = code >= 0xdc00 && code < 0xe000;
  if (isCombining || isLowSurrogate) return 0;
  return code < 0x2600 ? 1 : 2;
}
