import { expect, test } from "vitest";
import { columnIndexOf, dropExtraRows, formatNumber, readTextSheet } from "./read-sheets";
import { columnLetters, HEADER, moveSelection, rangeAsTsv, rangeName, selectTarget } from "./sheet-selection";
import { sheetFitScale } from "./use-sheet-zoom";

const A1 = { row: 0, column: 0 };
const B2 = { row: 1, column: 1 };
const LAST = { row: 8, column: 3 };

test("sheet text splits at tabs if its first line has one, and keeps blank rows", () => {
  const rowsOf = (text: string) => readTextSheet(text).items[0]?.rows;
  expect(rowsOf("a\tb,c\r\rd")).toEqual([["a", "b,c"], [""], ["d"]]);
  expect(rowsOf("a,b\nc\td")).toEqual([["a", "b"], ["c\td"]]);
});

test.each([
  { rows: 250, row: "x", isPartial: true },
  { rows: 200, row: "x", isPartial: false },
  { rows: 2, row: "x,".repeat(40), isPartial: true },
  { rows: 2, row: `${"x,".repeat(30)},,`, isPartial: false },
])("a sheet of $rows rows is cut to 200 by 30 cells, and says whether that omits any text ($isPartial)", (sheet) => {
  const { items, isPartial } = readTextSheet(`${sheet.row}\n`.repeat(sheet.rows));
  expect(isPartial).toBe(sheet.isPartial);
  expect(items[0]?.rows).toHaveLength(Math.min(200, sheet.rows));
  expect(items[0]?.rows[0]?.length).toBeLessThanOrEqual(30);
});

test("of the rows below the shown part of a workbook, only the first with text is read", () => {
  const sheetOf = (rows: string) => `<x:worksheet><x:sheetData>${rows}</x:sheetData><x:pageSetup/></x:worksheet>`;
  const row = "<x:row><x:c><x:v>1</x:v></x:c></x:row>";
  const [shown, blank] = [row.repeat(200), '<x:row><x:c s="3"/>\n</x:row>'];
  expect(dropExtraRows(sheetOf(shown + blank + row + row))).toBe(sheetOf(shown + row));
  expect(dropExtraRows(sheetOf(shown + blank))).toBe(sheetOf(shown));
  expect(dropExtraRows(sheetOf(row + blank))).toBe(sheetOf(row + blank));
  const withCheckBox = (rows: string) =>
    sheetOf(rows).replace("<x:pageSetup/>", "<x:from><xdr:row>3</xdr:row></x:from>");
  expect(dropExtraRows(withCheckBox(shown + blank))).toBe(withCheckBox(shown));
});

test.each([
  [4917012345678, "4917012345678"], // a phone number
  [-12, "-12"],
  [1234.5, "1234,5"],
])("a cell without a format shows %d with all its digits", (number, shown) => {
  expect(formatNumber(number, "General", "de-DE")).toBe(shown);
});

test("columns are lettered in bijective base 26", () => {
  expect([0, 25, 26, 27, 52].map(columnLetters)).toEqual(["A", "Z", "AA", "AB", "BA"]);
});

test("a hostile workbook's long cell reference cannot freeze the app", () => {
  const before = process.cpuUsage();
  expect(["A1", "AA7"].map(columnIndexOf)).toEqual([0, 26]);
  columnIndexOf(`${"1".repeat(400_000)}A`);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});

test.each([
  [{ row: HEADER, column: 2 }, undefined, "C1:C9"],
  [{ row: HEADER, column: 2 }, B2, "B2:C9"],
  [{ row: 4, column: HEADER }, undefined, "A5:D5"],
  [{ row: HEADER, column: HEADER }, B2, "A1:D9"],
  [A1, B2, "A1:B2"],
])("a press on %j with the anchor %j selects %s", (target, anchor, name) => {
  expect(rangeName(selectTarget(target, LAST, anchor))).toBe(name);
});

test.each([
  [A1, "Tab", true, "A1"],
  [B2, "Enter", true, "B1"],
  [B2, "ArrowDown", true, "B2:B3"],
  [LAST, "ArrowRight", false, "D9"],
  [undefined, "ArrowDown", false, "A2"],
  [undefined, "Tab", false, undefined],
])("from %j, %s (Shift: %s) selects %s", (cell, key, shiftKey, name) => {
  const moved = moveSelection(cell && { anchor: cell, focus: cell }, { key, shiftKey }, LAST);
  expect(moved && rangeName(moved)).toBe(name);
});

test("a copied range pads short rows and quotes what would split a cell", () => {
  expect(rangeAsTsv([["a\tb", 'say "hi"', "outside"], ["c"]], B2, A1)).toBe('"a\tb"\t"say ""hi"""\nc\t');
});

test.each([
  [0, 100, 1],
  [100, 100, 2.4],
  [300, 200, 1.5],
  [300, 5000, 0.85],
  [5000, 100, 0.6],
])("a table of %d by %d in a box of 600 by 300 is zoomed to %d", (width, height, zoom) => {
  expect(sheetFitScale({ width: 600, height: 300 }, { width, height })).toBe(zoom);
});
