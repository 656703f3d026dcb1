import { expect, test } from "vitest";
import { tableCsv } from "./table-csv";

test("a table is copied so that a spreadsheet shows it and runs nothing", () => {
  const rows = [
    ["a, b", ' say "hi" ', "two\nlines"],
    ["=HYPERLINK(1)", "@SUM(1)", "-2+3"],
    ["-5.2", "+3 %", "- none"],
  ];
  expect(tableCsv(rows)).toBe(`"a, b","say ""hi""","two\nlines"\n'=HYPERLINK(1),'@SUM(1),'-2+3\n-5.2,+3 %,'- none`);
});
