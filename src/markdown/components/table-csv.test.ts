import { expect, test } from "vitest";
import { tableCsv } from "./table-csv";

test("CSV cells are quoted, and formulas are neutralised", () => {
  const rows = [
    ["a, b", ' say "hi" ', "two\nlines"],
    ["=1", "@SUM(1)", "-2+x|y!z"],
    ["-2+SUM (1)", "+(NOW())", "-1*LOG10(2)"],
    ["+@NOW()", "-1+ @NOW()", "+_xlfn.NOW()"],
    ["-", "+49 30 1234", "@ada"],
    ["+1 (555) 0100", "-10 °C (14 °F)", "+5% (2026)"],
  ];
  expect(tableCsv(rows)).toBe(`"a, b","say ""hi""","two\nlines"\n'=1,'@SUM(1),'-2+x|y!z
'-2+SUM (1),'+(NOW()),'-1*LOG10(2)
'+@NOW(),'-1+ @NOW(),'+_xlfn.NOW()
-,+49 30 1234,@ada
+1 (555) 0100,-10 °C (14 °F),+5% (2026)`);
});
