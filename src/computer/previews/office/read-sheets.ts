import { format, getFormatDateInfo, getFormatFromId, getLocale } from "numfmt";
import { currentLanguage, LANGUAGE_TABLES, matchLanguage } from "@/lib/language/translate";
import { delimitedRows, delimiterOf } from "../delimited-text";
import {
  contentOf,
  type Excerpt,
  elementsByLocalName,
  firstByLocalName,
  numberedParts,
  type OfficePackage,
  readOfficeXml,
  readOfficeZip,
  readRelationships,
  relationshipIdOf,
  textOf,
} from "./office-package";

const MAX_SHEETS = 8;
const SHEET_MAX_ROWS = 200;
const SHEET_MAX_COLUMNS = 30;
const WORKBOOK = "xl/workbook.xml";
/** Excel's maximum length of a number format. With a much longer one, formatting a single cell would take seconds. */
const MAX_FORMAT_LENGTH = 255;
/**
 * Matches the locale in a currency code, such as "-407" in "[$€-407]". The formatter would use that locale's decimal
 * separator for the amount, but Excel uses the user's.
 */
const CURRENCY_LOCALE_PATTERN = /(?<=\[\$[^\]-]+)-[\w-]+(?=\])/g;
/** The difference in days between the two date systems: workbooks from old Macs count from 1904 instead of 1900. */
const DAYS_TO_1904 = 1462;

export type SheetRows = readonly (readonly string[])[];

export interface PreviewSheet {
  readonly name: string;
  readonly rows: SheetRows;
}

interface CellContext {
  readonly strings: readonly Element[];
  /** The number format of each cell style. */
  readonly formats: readonly string[];
  readonly locale: string;
  readonly startsIn1904: boolean;
  /** False if the formulas were never calculated: programs that only write workbooks store no result, or 0. */
  readonly hasResults: boolean;
}

/**
 * Reads the top left part of each visible sheet. Numbers and dates are formatted as in the file, with the user's
 * decimal separator and order of day and month.
 */
export async function readXlsxPreview(bytes: Uint8Array): Promise<Excerpt<PreviewSheet>> {
  const parts = readOfficeZip(bytes);
  const strings = elementsByLocalName(await readOfficeXml(parts, "xl/sharedStrings.xml"), "si");
  const workbook = await readOfficeXml(parts, WORKBOOK);
  const isSet = (element: string, attribute: string) =>
    /^(?:1|true)$/.test(elementsByLocalName(workbook, element)[0]?.getAttribute(attribute) ?? "");
  const locale = userLocale();
  const context = {
    strings,
    formats: await readNumberFormats(parts, locale),
    locale,
    startsIn1904: isSet("workbookPr", "date1904"),
    hasResults: !isSet("calcPr", "fullCalcOnLoad"),
  };
  const listed = await listSheets(parts);
  const sheets: PreviewSheet[] = [];
  let isPartial = listed.length > MAX_SHEETS;
  for (const { name, part } of listed.slice(0, MAX_SHEETS)) {
    const xml = await readOfficeXml(parts, part, dropExtraRows);
    if (!xml) continue;
    sheets.push({ name, rows: readRows(xml, context) });
    isPartial ||= hasMoreCells(xml);
  }
  return { items: sheets, isPartial };
}

/** Reads the top left part of CSV or TSV text. */
export function readTextSheet(text: string): Excerpt<PreviewSheet> {
  const rows: string[][] = [];
  for (const row of delimitedRows(text, delimiterOf(text))) {
    rows.push(row);
    if (rows.length > SHEET_MAX_ROWS) break;
  }
  const shown = rows.slice(0, SHEET_MAX_ROWS).map((row) => row.slice(0, SHEET_MAX_COLUMNS));
  const isPartial =
    rows.length > SHEET_MAX_ROWS || rows.some((row) => row.slice(SHEET_MAX_COLUMNS).some((text) => text.trim() !== ""));
  return { items: [{ name: "Sheet", rows: shown }], isPartial };
}

/**
 * The locale for numbers and dates. If the browser has the app's language, this is the browser's locale, whose country,
 * as in "en-GB", decides whether 3/4/2026 begins with the day. Otherwise it is the app's language.
 */
function userLocale(): string {
  const language = currentLanguage();
  return matchLanguage(navigator.language, LANGUAGE_TABLES) === language ? navigator.language : language;
}

async function readNumberFormats(parts: OfficePackage, locale: string): Promise<readonly string[]> {
  const xml = await readOfficeXml(parts, "xl/styles.xml");
  const custom = new Map(
    elementsByLocalName(xml, "numFmt").map((entry) => [
      entry.getAttribute("numFmtId"),
      entry.getAttribute("formatCode"),
    ]),
  );
  const localFormats = getLocale(locale);
  // Keep the dollar sign of built-in formats: the locale's own symbol would turn $5 into €5.
  const builtIn = localFormats && { ...localFormats, currency: "$" };
  const [styles] = elementsByLocalName(xml, "cellXfs");
  return elementsByLocalName(styles, "xf").map((style) => {
    const id = style.getAttribute("numFmtId");
    const format = custom.get(id) ?? getFormatFromId(Number(id), builtIn);
    return format.length > MAX_FORMAT_LENGTH ? "General" : format.replace(CURRENCY_LOCALE_PATTERN, "");
  });
}

async function listSheets(parts: OfficePackage): Promise<{ name: string; part: string }[]> {
  const targets = await readRelationships(parts, WORKBOOK);
  const listed = elementsByLocalName(await readOfficeXml(parts, WORKBOOK), "sheet").flatMap((sheet) => {
    const part = targets.get(relationshipIdOf(sheet));
    const isHidden = /hidden/i.test(sheet.getAttribute("state") ?? "");
    return part && !isHidden ? [{ name: sheet.getAttribute("name") ?? "Sheet", part }] : [];
  });
  if (listed.length > 0) return listed;
  const numbered = numberedParts(parts, /^xl\/worksheets\/sheet\d+\.xml$/);
  return numbered.map((part, index) => ({ name: `Sheet ${index + 1}`, part }));
}

/**
 * Removes the rows that are not shown, because parsing all rows of a large sheet takes many seconds. Keeps the first of
 * them that has text, so that `hasMoreCells` can detect that the sheet continues.
 */
export function dropExtraRows(xml: string): string {
  const rowEnd = /<\/([\w.-]+:|)row>/g;
  let prefix: string | undefined;
  for (let count = 0; count < SHEET_MAX_ROWS; count++) {
    prefix = rowEnd.exec(xml)?.[1];
    if (prefix === undefined) return xml;
  }
  const shownEnd = rowEnd.lastIndex;
  const dataEnd = xml.lastIndexOf(`</${prefix}sheetData>`);
  if (dataEnd < shownEnd) return xml;
  // Check boxes and embedded objects, which follow the cells, have elements named "row" too.
  for (let start = shownEnd; rowEnd.exec(xml) && rowEnd.lastIndex <= dataEnd; start = rowEnd.lastIndex) {
    const row = xml.slice(start, rowEnd.lastIndex);
    if (/>\s*[^\s<]/.test(row)) return xml.slice(0, shownEnd) + row + xml.slice(dataEnd);
  }
  return xml.slice(0, shownEnd) + xml.slice(dataEnd);
}

/** Whether text is outside the rows and columns that are shown. */
function hasMoreCells(xml: Document): boolean {
  const hasText = (element: Element) => contentOf(element).trim() !== "";
  const isBelow = (row: Element, index: number) => Number(row.getAttribute("r") ?? index + 1) > SHEET_MAX_ROWS;
  const isBeside = (cell: Element) => columnIndexOf(cell.getAttribute("r") ?? "") >= SHEET_MAX_COLUMNS;
  return (
    elementsByLocalName(xml, "row").filter(isBelow).some(hasText) ||
    elementsByLocalName(xml, "c").filter(isBeside).some(hasText)
  );
}

function readRows(xml: Document, context: CellContext): SheetRows {
  const rows: string[][] = [];
  let index = -1;
  for (const row of elementsByLocalName(xml, "row")) {
    // Use the row's number, because files leave out blank rows. A row without a number follows the previous one.
    index = Number(row.getAttribute("r") ?? index + 2) - 1;
    if (index >= 0 && index < SHEET_MAX_ROWS) rows[index] = readRow(row, context);
  }
  return Array.from(rows, (row) => row ?? []);
}

function readRow(row: Element, context: CellContext): string[] {
  const cells: string[] = [];
  let column = -1;
  for (const cell of elementsByLocalName(row, "c")) {
    // The reference is optional: without one, a cell follows the previous one.
    const reference = cell.getAttribute("r");
    column = reference ? columnIndexOf(reference) : column + 1;
    if (column >= 0 && column < SHEET_MAX_COLUMNS) cells[column] = readCell(cell, context);
  }
  return Array.from(cells, (text) => text ?? "");
}

function readCell(cell: Element, { strings, formats, locale, startsIn1904, hasResults }: CellContext): string {
  const content = firstByLocalName(cell, "v");
  const value = content ? contentOf(content) : textOf(cell);
  const type = cell.getAttribute("t") ?? "n";
  const formula = firstByLocalName(cell, "f")?.textContent;
  if (formula && type === "n" && (value === "" || (value === "0" && !hasResults))) return `=${formula}`;
  if (type === "s") {
    const shared = strings[Number.parseInt(value, 10)];
    return shared ? textOf(shared) : "";
  }
  if (type === "b") return value === "1" ? "TRUE" : "FALSE";
  const number = Number(value);
  if (type !== "n" || value === "" || Number.isNaN(number)) return value;
  const pattern = formats[Number(cell.getAttribute("s"))] ?? "General";
  // Times and durations, such as "[h]:mm", do not depend on the date system.
  const { year, month, day } = getFormatDateInfo(pattern);
  const offset = startsIn1904 && (year || month || day) ? DAYS_TO_1904 : 0;
  return formatNumber(number + offset, pattern, locale);
}

export function formatNumber(number: number, pattern: string, locale: string): string {
  // "General" rounds numbers of 12 and more digits, which are often phone numbers or barcodes.
  const isLongInteger = Number.isSafeInteger(number) && /^general$/i.test(pattern);
  return format(isLongInteger ? "0" : pattern, number, { throws: false, invalid: String(number), locale });
}

/** Converts a cell reference to its column's index: "A1" gives 0 and "AA7" gives 26. */
export function columnIndexOf(reference: string): number {
  const letters = reference.replace(/(?<!\d)\d+$/, "");
  return [...letters].reduce((total, letter) => total * 26 + letter.charCodeAt(0) - 64, 0) - 1;
}
