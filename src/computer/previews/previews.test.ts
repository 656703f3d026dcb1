import { expect, test } from "vitest";
import { splitDelimitedText } from "./delimited-text";
import { fileKindLabel, fileKindOf } from "./file-kinds";
import { wrapText } from "./wrap-text";

test.each([
  ["MAKEFILE", "code", "Source"],
  ["web.DOCKERFILE", "code", "DOCKERFILE source"],
  [".env", "file", "File"],
  ["prod.env", "text", "Text"],
  ["events.JSONL", "json", "JSON"],
  ["a.b.tsv", "sheet", "TSV"],
  ["logo.svg", "image", "SVG image"],
  ["plan.pptx", "file", "PPTX"],
])("%s is of kind %s, labelled %s", (name, kind, label) => {
  expect([fileKindOf(name), fileKindLabel(name)]).toEqual([kind, label]);
});

test.each([
  [
    'a,"say ""hi"", then\r\ngo"\r\nb,',
    [
      ["a", 'say "hi", then\r\ngo'],
      ["b", ""],
    ],
  ],
  ["a\n , \n\nb\rc\n", [["a"], ["b"], ["c"]]],
  ['24" screen,99, "a, b",""\n"c"d"', [['24" screen', "99", " a, b", ""], ['cd"']]],
  ['a,"open\nrest', [["a", "open\nrest"]]],
  ['1;"a, b, c"', [["1", "a, b, c"]]],
  ['"id", "colour; size"', [["id", " colour; size"]]],
  ['"id";"price, tax, total"', [["id", "price, tax, total"]]],
  [
    "Ort;Preis, netto\nUlm;1,50",
    [
      ["Ort", "Preis, netto"],
      ["Ulm", "1,50"],
    ],
  ],
  ["Prices\n\nTea;Price\nSencha;1,50", [["Prices"], ["Tea", "Price"], ["Sencha", "1,50"]]],
  [
    '"a;b;c",d\n1,2',
    [
      ["a;b;c", "d"],
      ["1", "2"],
    ],
  ],
  [
    "a, b, c\td\n1\t2",
    [
      ["a, b, c", "d"],
      ["1", "2"],
    ],
  ],
])("splits the CSV text %j", (text, rows) => {
  expect(splitDelimitedText(text)).toEqual(rows);
});

test.each([
  ["one two three\n\nend", ["1 one two ", "0 three\n", "2 \n", "3 end"]],
  ["a 0123456789abc", ["1 a ", "0 01234567", "0 89abc"]],
  ["12345678\r\nx", ["1 12345678\r\n", "2 x"]],
  ["\tab\tc", ["1 \tab\t", "0 c"]],
  ["抹茶😀😀😀", ["1 抹茶😀😀", "0 😀"]],
])("wraps %j at eight columns", (text, rows) => {
  const { starts, lineNumbers } = wrapText(text, 8);
  expect(starts.map((start, row) => `${lineNumbers[row]} ${text.slice(start, starts[row + 1])}`)).toEqual(rows);
});
