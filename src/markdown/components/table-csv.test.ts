import { expect, test } from "vitest";
import { tableCsv } from "./table-csv";

test("CSV cells are quoted, and formulas are neutralised", () => {
  const rows = [
    ["a, b", ' say "hi" ', "two\nlines"],
    ["=1", "@SUM(1)", "-2+x|y!z"],
    ["-", "+49 30 1234", "@ada"],
  ];
  expect(tableCsv(rows)).toBe(`"a, b","say ""hi""","two\nlines"\n'=1,'@SUM(1),'-2+x|y!z\n-,+49 30 1234,@ada`);
});
