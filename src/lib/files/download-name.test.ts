import { expect, test } from "vitest";
import { downloadFileName, parseContentDispositionName, safeDownloadName } from "./download-name";

test.each([
  ["C:\\work/notes/plan.md", "plan.md"],
  ["con", "_con"],
  ["Lpt1.tar.gz", "_Lpt1.tar.gz"],
  ["console.log", "console.log"],
  ['a?<b>:"c"|*.txt', "a__b___c___.txt"],
  ["in\u202Evoice\u0007.pdf. .", "invoice.pdf"],
  ["\ud800", "download"],
  [`${"🐑".repeat(200)}.txt`, `${"🐑".repeat(42)}_${"🐑".repeat(16)}.txt`], // the result has 240 bytes
  ["folder/", "download"],
])("%j is saved as %j", (name, saved) => {
  expect(safeDownloadName(name)).toBe(saved);
});

test.each([
  [`attachment; filename="plain.txt"; filename*=UTF-8''caf%C3%A9%3F.txt`, "café_.txt"],
  ['attachment; filename*=UTF-8\'\'%ff; filename="a \\"b\\".txt"', "a _b_.txt"],
  ["attachment; FileName = bare.txt ; x=1", "bare.txt"],
  ["inline", undefined],
  [null, undefined],
])("the header %j names %j", (header, name) => {
  expect(parseContentDispositionName(header)).toBe(name);
});

test.each([
  [{ name: "photo.jpeg", mime: "image/jpeg; q=1" }, "photo.jpg"],
  [{ name: "chart", path: "out/chart", mime: "image/png" }, "chart.png"],
  [{ name: "Growth in v1.2 by month", path: "a%20b.webp?x" }, "Growth in v1.2 by month.webp"],
  [{ header: "attachment; filename=x.csv", name: "y.csv", mime: "text/csv" }, "x.csv"],
])("%j is saved as %j", (source, name) => {
  expect(downloadFileName(source)).toBe(name);
});
