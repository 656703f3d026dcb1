/** The Office readers are tested here and not in unit tests, because they rely on the browser's XML parser. */
import { readFileSync } from "node:fs";
import { strToU8, zipSync } from "fflate";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { ENDLESS_SVG } from "./endless-svg";

const SCREEN = "/gallery?screen=file-previews";
const WRITERS = ["original", "libreoffice"];
const FAILED = "This file can't be previewed here. Open it to see it.";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  await app.context.grantPermissions(["clipboard-read", "clipboard-write"]);
  page = await app.open(SCREEN);
});
afterAll(() => app?.stop());

const fixture = (name: string) => readFileSync(`src/computer/previews/office/fixtures/${name}`);
const zip = (parts: Record<string, string>) =>
  zipSync(Object.fromEntries(Object.entries(parts).map(([name, text]) => [name, strToU8(text)])));
const clipboard = () => page.evaluate(() => navigator.clipboard.readText());
const button = (name: string) => page.getByRole("button", { name, exact: true });
const region = (name: string) => page.getByRole("region", { name, exact: true });
const gridRows = () =>
  page
    .locator("[role=grid] tbody tr")
    .evaluateAll((rows) => rows.map((row) => [...row.querySelectorAll("td")].map((cell) => cell.textContent)));
/**
 * Returns the distance to the end of the scrolled area. Waits for the next frame, in which the rows for the current
 * position are rendered.
 */
const distanceToEnd = (area: Element) =>
  new Promise<number>((resolve) =>
    requestAnimationFrame(() => resolve(area.scrollHeight - area.clientHeight - area.scrollTop)),
  );

/** Opens a file. Resolves once the previous file's preview is gone. */
async function openFile(name: string, content: string | Uint8Array = fixture(name), on = page): Promise<void> {
  const previous = await on.locator("main > div > *").elementHandle();
  await on.locator("input[type=file]").setInputFiles({ name, mimeType: "", buffer: Buffer.from(content) });
  await previous?.waitForElementState("hidden");
}

test.each(WRITERS)("a workbook (%s) shows its visible sheets, and a range is selected and copied", async (writer) => {
  await openFile(`${writer}.xlsx`);
  await page.getByRole("grid").waitFor();
  const rows = await gridRows();
  const asCsv = (cell: string) => (/[",\n]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell);
  expect(rows.map((row) => `${row.map(asCsv).join(",")}\n`).join("")).toBe(fixture("expected.csv").toString());

  const selectedCells = () => page.getByLabel("Selected cells").textContent();
  await page.getByRole("gridcell", { name: "12" }).hover();
  await page.mouse.down();
  await page.getByRole("gridcell", { name: "two lines" }).hover();
  await page.mouse.up();
  await page.getByRole("gridcell", { name: "Item" }).hover();
  await expect.poll(selectedCells).toBe("B2:C3");
  const copied = page.getByText("Copied").waitFor(); // Start waiting now, because the text soon disappears.
  await page.keyboard.press("Control+c");
  await copied;
  expect(await clipboard()).toBe('12\t"the ""good"" one"\n-3.5\t"two\nlines"');
  await expectAccessible(page);
  await page.getByRole("gridcell", { name: "抹茶" }).dblclick();
  await expect.poll(clipboard).toBe("抹茶");
  await page.keyboard.press("Control+a");
  await expect.poll(selectedCells).toBe("A1:C4");

  for (const key of ["Escape", "Tab", "Tab", "Enter"]) await page.keyboard.press(key);
  await expect.poll(async () => (await gridRows()).length).toBe(200);
  expect((await gridRows())[0]).toEqual(["", "", "third"]);
  await page.getByText("Only the beginning of this file is shown").waitFor();
  expect(await button("Secret").count()).toBe(0);
});

test.each(WRITERS)("a document (%s) shows its headings, paragraphs and bullets", async (writer) => {
  await openFile(`${writer}.docx`);
  await page.getByRole("heading", { name: "Tea report", level: 3 }).waitFor();
  await page.getByRole("heading", { name: "Größe & Menge", level: 4 }).waitFor();
  const exported = fixture("expected.txt")
    .toString()
    .split("\n")
    .map((line) => line.trim().replace(/^(\S|\d+\.) /, ""));
  const blocks = await page.locator("article > *").allTextContents();
  expect(blocks.map((text) => text.replace("•", ""))).toEqual(exported.filter(Boolean));
  expect(blocks.filter((text) => text.startsWith("•"))).toEqual(["•Green", "•Sencha"]);
  await expectAccessible(page);
});

test.each(WRITERS)("a deck (%s) shows its text and picture, and is paged by pointer and keyboard", async (writer) => {
  await openFile(`${writer}.pptx`);
  const first = region("Slide 1 of 3");
  await first.waitFor();
  expect(await first.getByRole("listitem").allTextContents()).toEqual(["•Buy leaves", "•From Uji"]);
  await expect
    .poll(() =>
      first
        .locator("img")
        .first()
        .evaluate((image: HTMLImageElement) => image.naturalWidth),
    )
    .toBe(8);
  await expectAccessible(page);
  await button("Next slide").click();
  await region("Slide 2 of 3").waitFor();
  expect(await region("Slide 2 of 3").getByRole("paragraph").allTextContents()).toEqual(["No title here"]);
  for (const key of ["End", "Space"]) await page.keyboard.press(key);
  await region("Slide 3 of 3").waitFor();
  expect(await button("Next slide").count()).toBe(0);
  await button("Slide 1").click();
  await first.waitFor();
});

const ENGLISH = { language: "en", shown: ["12/31/2025", "2025-12-31", "46,022.50 €", "36:00:00", "46022.5"] };
const GERMAN = { language: "de", shown: ["31.12.2025", "2025-12-31", "46.022,50 €", "36:00:00", "46022,5"] };
test.each([
  { dateSystem: 1900, firstDay: 0, ...ENGLISH },
  { dateSystem: 1904, firstDay: 1462, ...ENGLISH },
  { dateSystem: 1900, firstDay: 0, ...GERMAN },
])(
  "a workbook that counts days from $dateSystem shows its values in their formats and places ($language)",
  async ({ dateSystem, firstDay, language, shown }) => {
    const setLanguage = async (code: string) => {
      await page.getByLabel("Language").selectOption(code);
      await page.locator(`html[lang=${code}]`).waitFor();
    };
    await setLanguage(language);
    onTestFinished(() => setLanguage("en"));
    const values = [46022.5 - firstDay, 46022.5 - firstDay, 46022.5, 1.5, 46022.5];
    const cells = values.map((value, index) => `<c s="${index + 1}"><v>${value}</v></c>`).join("");
    const styles = `<numFmts><numFmt numFmtId="164" formatCode="yyyy\\-mm\\-dd"/><numFmt numFmtId="165" formatCode="#,##0.00 [$€-2]"/></numFmts>
    <cellXfs><xf numFmtId="0"/><xf numFmtId="14"/><xf numFmtId="164"/><xf numFmtId="165"/><xf numFmtId="46"/><xf numFmtId="0"/></cellXfs>`;
    await openFile(
      "dates.xlsx",
      zip({
        "xl/workbook.xml": `<workbook><workbookPr date1904="${dateSystem === 1904}"/></workbook>`,
        "xl/worksheets/sheet1.xml": `<worksheet><sheetData><row r="2">${cells}</row><row r="4"><c t="b"><v>1</v></c></row></sheetData></worksheet>`,
        "xl/styles.xml": `<styleSheet>${styles}</styleSheet>`,
      }),
    );
    await page.getByRole("grid").waitFor();
    const blank = Array(5).fill("");
    expect(await gridRows()).toEqual([blank, shown, blank, ["TRUE", "", "", "", ""]]);
  },
);

test.each([
  { isCalculated: true, sum: "0" },
  { isCalculated: false, sum: "=SUM(A1:A8)" },
])("a formula without a result shows itself (workbook calculated: $isCalculated)", async ({ isCalculated, sum }) => {
  const cells = [
    "<c><f>A9*2</f><v/></c>",
    "<c><f>3+4</f><v>7</v></c>",
    '<c t="str"><f>A8&amp;""</f><v/></c>',
    "<c><f>SUM(A1:A8)</f><v>0</v></c>",
  ];
  await openFile(
    "sums.xlsx",
    zip({
      "xl/workbook.xml": `<workbook><calcPr fullCalcOnLoad="${isCalculated ? 0 : 1}"/></workbook>`,
      "xl/worksheets/sheet1.xml": `<worksheet><sheetData><row>${cells.join("")}</row></sheetData></worksheet>`,
    }),
  );
  await page.getByRole("grid").waitFor();
  expect(await gridRows()).toEqual([["=A9*2", "7", "", sum]]);
});

test("text boxes and Japanese text show once, and tables of documents and slides show their rows", async () => {
  const textBox = (...lines: string[]) => {
    const box = `<txbxContent>${lines.map((line) => `<p><r><t>${line}</t></r></p>`).join("")}</txbxContent>`;
    return `<AlternateContent><Choice>${box}</Choice><Fallback>${box}</Fallback></AlternateContent>`;
  };
  const boxes = textBox("Phone", "Mail") + textBox("Skills");
  const work = "<r><t>Part</t><noBreakHyphen/><t>time work</t></r>";
  const body = `<p><moveFrom>${work}</moveFrom></p><p><r><t>Ada</t>${boxes}</r></p><p><moveTo>${work}</moveTo></p>`;
  await openFile("cv.docx", zip({ "word/document.xml": `<d>${body}</d>` }));
  await page.getByText("Ada", { exact: true }).waitFor();
  const shown = ["Ada", "Phone", "Mail", "Skills", "Part-time work"];
  expect(await page.locator("article > *").allTextContents()).toEqual(shown);

  await openFile(
    "tokyo.xlsx",
    zip({
      "xl/sharedStrings.xml": "<sst><si><t>東京</t><rPh><t>トウキョウ</t></rPh></si></sst>",
      "xl/worksheets/sheet1.xml": '<worksheet><sheetData><row><c t="s"><v>0</v></c></row></sheetData></worksheet>',
    }),
  );
  await page.getByRole("grid").waitFor();
  expect(await gridRows()).toEqual([["東京"]]);

  const cells = (texts: string[]) => texts.map((text) => `<tc><p><t>${text}</t></p></tc>`).join("");
  const table = `<tbl><tr>${cells(["Region", "Sales"])}</tr><tr>${cells(["North", "120"])}</tr></tbl>`;
  const layout = `<tbl><tr><tc><p><t>Ada</t></p><p><t>Lopez</t></p></tc>${cells(["Work"])}</tr></tbl>`;
  const gap = `<tbl><tr>${cells(["South", "", "90"])}</tr><tr>${cells(["", ""])}</tr></tbl>`;
  await openFile("sales.docx", zip({ "word/document.xml": `<d>${table}${gap}${layout}</d>` }));
  await page.getByText("Lopez").waitFor();
  const lines = ["Region · Sales", "North · 120", "South ·  · 90", "Ada", "Lopez", "Work"];
  expect(await page.locator("article > *").allTextContents()).toEqual(lines);

  await openFile(
    "sales.pptx",
    zip({ "ppt/slides/slide1.xml": `<s><sp><p><t>Results</t></p></sp><graphicFrame>${table}</graphicFrame></s>` }),
  );
  const rows = region("Slide 1 of 1").getByRole("listitem");
  await expect.poll(() => rows.allTextContents()).toEqual(["•Region · Sales", "•North · 120"]);
});

test("a table with semicolons below a title keeps its decimal commas and all its columns", async () => {
  await openFile("prices.csv", "Preise\n\nTee;Preis\nSencha;1,50");
  await page.getByRole("cell", { name: "1,50", exact: true }).waitFor();
});

test("Office files with unusual XML are read; damaged ones and ZIP bombs give a notice", async () => {
  const worksheetXml = (cells: string) =>
    `<q:w xmlns:q="urn:q"><q:sheetData><q:row>${cells}</q:row></q:sheetData></q:w>`;
  await openFile(
    "odd.xlsx",
    zip({
      "xl/worksheets/sheet10.xml": worksheetXml(""),
      "xl/worksheets/sheet9.xml": worksheetXml(
        '<q:c><q:v>1</q:v></q:c><q:c t="s"><q:v>7</q:v></q:c><q:c><q:t>inline</q:t></q:c>',
      ),
    }),
  );
  await button("Sheet 2").waitFor();
  expect(await gridRows()).toEqual([["1", "", "inline"]]);

  const bomb = zipSync({ "word/document.xml": new Uint8Array(101 * 1024 * 1024) }, { level: 1 });
  const cells = '<c t="s"><v>0</v></c>'.repeat(200);
  const repeated = zip({
    "xl/sharedStrings.xml": `<sst><si><t>${"a".repeat(200_000)}</t></si></sst>`,
    "xl/worksheets/sheet1.xml": `<worksheet><sheetData>${`<row>${cells}</row>`.repeat(200)}</sheetData></worksheet>`,
  });
  const entity = `<!DOCTYPE w [<!ENTITY e "${"a".repeat(40_000)}">]>`;
  const endless = zip({
    "ppt/slides/slide1.xml": '<s xmlns:r="urn:r"><blip r:embed="1"/></s>',
    "ppt/slides/_rels/slide1.xml.rels": '<r><Relationship Id="1" Target="endless.svg"/></r>',
    "ppt/slides/endless.svg": ENDLESS_SVG,
  });
  for (const [name, content, notice] of [
    ["bomb.docx", bomb, FAILED],
    ["entities.docx", zip({ "word/document.xml": `${entity}<w>${"<p><t>&e;</t></p>".repeat(30_000)}</w>` }), FAILED],
    ["endless.pptx", endless, FAILED],
    ["repeated.xlsx", repeated, FAILED],
    ["text.pptx", "no zip", FAILED],
    ["bare.docx", zip({ other: "" }), FAILED],
    ["bare.xlsx", zip({ other: "" }), "This workbook has no sheets."],
    ["text.zip", "no zip", "This zip can't be read."],
    ["empty.zip", zip({}), "This zip is empty."],
  ] as const) {
    await openFile(name, content);
    await page.getByText(notice).waitFor();
  }
});

test("a ZIP archive is listed and its text entries open", async () => {
  await openFile("site.zip", zip({ "docs/": "", "docs/a.txt": "hello ".repeat(256), "b.bin": "\0".repeat(512) }));
  await page.getByText("2 files · 2 KB unzipped").waitFor();
  expect(await button("docs/").isDisabled()).toBe(true);
  await expectAccessible(page);
  await button("b.bin 512 B").click();
  await page.getByText("No preview for this file. Ask the bot to unzip it to work with it.").waitFor();
  for (const key of ["Enter", "Shift+Tab", "Enter"]) await page.keyboard.press(key);
  await region("Source").getByText("hello hello").first().waitFor();
});

test("text is rendered only where visible, wraps, and its end can be reached", async () => {
  const long = "word ".repeat(40).trim();
  await openFile("short.txt", `${long}\n\nlast`);
  await region("Source").locator("div:has(> span)").selectText();
  await page.keyboard.press("Control+c");
  await expect.poll(clipboard).toBe(`${long}\n\nlast`);
  await page.evaluate(() => document.getSelection()?.empty());
  await region("Source")
    .getByText("word")
    .first()
    .click({ position: { x: 1, y: 5 } });
  await region("Source")
    .getByText("last")
    .click({ modifiers: ["Shift"], position: { x: 300, y: 5 } });
  await page.keyboard.press("Control+c");
  // With HTML, other programs would paste the lines as a single one.
  const copiedTypes = () => page.evaluate(async () => (await navigator.clipboard.read())[0]?.types);
  await expect.poll(copiedTypes).toEqual(["text/plain"]);
  expect(await clipboard()).toBe(`${long}\n\nlast`);
  await expectAccessible(page);

  // Two million rows exceed the maximum element height of browsers.
  for (const [name, label, text] of [
    ["many.log", "Source", `${"x\n".repeat(2e6)}the end`],
    ["one-line.json", "Source", `${"x".repeat(1e7)} the end`],
    ["many.csv", "Table", `name,note\n${"x\n".repeat(2e6)}y,the end,not shown`],
  ] as const) {
    await openFile(name, text);
    await region(label).press("End");
    const end = region(label).getByText(/end$/);
    await expect
      .poll(async () => (await end.count()) && (await end.boundingBox())?.y)
      .toSatisfy((y) => y > 600 && y < 735);
    expect(await region(label).locator("*").count()).toBeLessThan(300);
    expect(await region(label).evaluate((area) => area.scrollWidth - area.clientWidth)).toBe(0);
  }
  // The End key starts a smooth scroll.
  await expect.poll(() => region("Table").evaluate(distanceToEnd)).toBeLessThan(1);
  const firstNumber = async () => Number(await region("Table").getByRole("cell").first().textContent());
  const atEnd = await firstNumber();
  await region("Table").evaluate((area) => area.scrollBy(0, -2800));
  await expect.poll(async () => Math.abs(atEnd - 100 - (await firstNumber()))).toBeLessThan(3);
  expect((await page.getByRole("columnheader", { name: "note" }).boundingBox())?.y).toBeGreaterThan(0);
  await expectAccessible(page);
});

test.each([
  { name: "many.txt", label: "Source", between: " " },
  { name: "many.csv", label: "Table", between: "\t" },
])("a selection in $name includes the rows that are scrolled away", async ({ name, label, between }) => {
  const rows = Array.from({ length: 400 }, (_, index) => ["row", index]);
  await openFile(name, rows.map((row) => row.join(label === "Table" ? "," : " ")).join("\n"));
  const lines = rows.map((row) => row.join(between));
  const area = region(label);
  const copy = async () => {
    await page.keyboard.press("Control+c");
    return (await clipboard()).split("\n");
  };
  // Dragging over the edge scrolls the area. It does not select the text above it.
  await area.evaluate((element) => element.scrollTo(0, 4000));
  const { x, y } = (await area.boundingBox()) ?? { x: 0, y: 0 };
  const isRendered = ([x, y]: readonly [number, number]) => !!document.elementFromPoint(x, y)?.closest("[data-row]");
  await expect.poll(() => page.evaluate(isRendered, [x + 300, y + 200] as const)).toBe(true);
  await page.mouse.move(x + 300, y + 200);
  await page.mouse.down();
  await page.mouse.move(x + 300, y - 15, { steps: 5 });
  const focusedRow = () => {
    const { focusNode = null } = document.getSelection() ?? {};
    const element = focusNode instanceof Element ? focusNode : focusNode?.parentElement;
    return element?.closest("[data-row]")?.getAttribute("data-row");
  };
  await expect.poll(() => page.evaluate(focusedRow)).toBe("0");
  await page.mouse.up();
  // The last step of the drag can move the end out of the area again, until the app handles the change.
  await expect.poll(() => page.evaluate(focusedRow)).toBe("0");
  const copied = await copy();
  expect(copied.length).toBeGreaterThan(140);
  const first = lines.indexOf(copied[0] ?? "");
  expect(copied.slice(0, -1)).toEqual(lines.slice(first, first + copied.length - 1));

  await page.keyboard.press("Control+a");
  expect(await copy()).toEqual(lines);

  // The table's first row is its header.
  const cellOrLine = (row: number) =>
    area.getByText(label === "Table" ? `${row}` : `row ${row}`, { exact: true }).last();
  await page.evaluate(() => document.getSelection()?.empty()); // A click on selected text would set no caret.
  await cellOrLine(0).click({ position: { x: 1, y: 5 } });
  await area.evaluate((element) => element.scrollTo(0, 0.74 * element.scrollHeight));
  await cellOrLine(300).click({ modifiers: ["Shift"] });
  expect((await copy()).slice(1, -1)).toEqual(lines.slice(1, 300));
});

test("a selection that is dragged onto the line numbers ends at the pointer's line", async () => {
  await openFile("lines.txt", "one\ntwo\nthree\nfour\nfive");
  const { x, y, height } = (await region("Source").getByText("two").boundingBox()) ?? { x: 0, y: 0, height: 0 };
  await page.mouse.move(x + 100, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x - 20, y + height * 2.5, { steps: 5 });
  await page.mouse.up();
  expect(await page.evaluate(() => document.getSelection()?.toString().trim())).toBe("three");
});

const JPEG_2000_DATA = Buffer.from(
  "/0//UQApAAAAAAAIAAAACAAAAAAAAAAAAAAACAAAAAgAAAAAAAAAAAABBwEB/1IADAAAAAEAAAQEAAH/XAAEQED/ZAAlAAFDcmVhdGVkIGJ5IE9wZW5KUEVHIHZlcnNpb24gMi41LjT/kAAKAAAAAAAdAAH/k8PnGBFQVK+CPUgAAYSEv//Z",
  "base64",
).toString("hex");
const JPEG_2000_IMAGE = `<</Subtype/Image/Width 8/Height 8/BitsPerComponent 8/ColorSpace/DeviceGray/Filter[/ASCIIHexDecode/JPXDecode]/Length ${JPEG_2000_DATA.length}>>
stream\n${JPEG_2000_DATA}\nendstream`;
/** A font that is not embedded. */
const JAPANESE_FONT = `<</Type/Font/Subtype/Type0/BaseFont/Tea/Encoding/UniJIS-UCS2-H/DescendantFonts[<</Type/Font
/Subtype/CIDFontType0/BaseFont/Tea/CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)/Supplement 2>>
/FontDescriptor<</Type/FontDescriptor/FontName/Tea/Flags 4>>>>]>>`;

/** Returns a PDF with one page, whose `content` fills the unit square. `resource` is object 5. */
function pdfPage(content: string, resources: string, resource: string): string {
  const objects = [
    "<</Type/Catalog/Pages 2 0 R>>",
    "<</Type/Pages/Kids[3 0 R]/Count 1>>",
    `<</Type/Page/Parent 2 0 R/MediaBox[0 0 1 1]/Contents 4 0 R/Resources<<${resources}>>>>`,
    `<</Length ${content.length}>>\nstream\n${content}\nendstream`,
    resource,
  ];
  return `%PDF-1.7\n${objects.map((object, index) => `${index + 1} 0 obj\n${object}\nendobj\n`).join("")}trailer<</Root 1 0 R>>`;
}

test("the phone app renders a PDF itself, and loads the renderer only then", async () => {
  const phone = await app.open(SCREEN);
  onTestFinished(() => phone.close());
  await phone.locator("input[type=file]").waitFor();
  await phone.evaluate(() => Object.assign(globalThis, { Capacitor: { isNativePlatform: () => true } }));
  expect(await phone.evaluate(() => "pdfjsLib" in globalThis)).toBe(false);

  for (const [name, content] of [
    ["libreoffice.pdf", undefined],
    ["scan.pdf", pdfPage("/Im Do", `/XObject<</Im 5 0 R>>`, JPEG_2000_IMAGE)],
    ["japanese.pdf", pdfPage("BT/F 1 Tf<6771>Tj ET", `/Font<</F 5 0 R>>`, JAPANESE_FONT)],
  ] as const) {
    await openFile(name, content, phone);
    const canvas = phone.getByRole("img", { name: `${name}, page 1` });
    const hasInk = () =>
      canvas.evaluate((page: HTMLCanvasElement) =>
        page
          .getContext("2d")
          ?.getImageData(0, 0, page.width, page.height)
          .data.some((value) => value < 128 && value > 0),
      );
    await expect.poll(hasInk).toBe(true);
  }
  await openFile("damaged.pdf", "no PDF", phone);
  await phone.getByRole("alert").getByText("This PDF couldn't be shown: Invalid PDF").waitFor();
});

test.each([
  ["opens", "/OpenAction<</S/JavaScript/JS(app.alert\\(1\\))>>", ""],
  ["shows a page", "", "/AA<</O<</S/JavaScript/JS(app.alert\\(1\\))>>>>"],
])(
  "a PDF with a script for when it %s is rendered by the app, others by the browser's viewer",
  async (_, file, sheet) => {
    const dialogs: string[] = [];
    page.on("dialog", (dialog) => {
      dialogs.push(dialog.message());
      void dialog.dismiss();
    });
    const pdf = pdfPage("", "", "null").replace("/Catalog", `/Catalog${file}`).replace("/Page/", `/Page${sheet}/`);
    await openFile("script.pdf", pdf);
    await page.getByRole("img", { name: "script.pdf, page 1" }).waitFor();
    await page.getByText("Scripts in this PDF do not run here").waitFor();
    expect(dialogs).toEqual([]);
    await openFile("libreoffice.pdf");
    await page.locator("iframe[title='libreoffice.pdf']").waitFor();
  },
);
