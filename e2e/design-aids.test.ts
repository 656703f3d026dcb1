import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type DesignWindow, startDesignWindow } from "./design";
import { centerOn, clickBoard, drag, frame, layer, placed, pointOnBoard, showAtZoom } from "./design-canvas";
import { panelSection, savedLayer } from "./design-panel";

let window: DesignWindow;
let page: Page;

beforeAll(async () => {
  window = await startDesignWindow();
  page = window.page;
});
afterAll(() => window?.stop());

const handleCenter = (name: string) => centerOn(page.locator(`[data-spacing-handle="${name}"]`).first());

test("handles change the gaps and padding of a wrapping frame, and the spacing and order of boxes", async () => {
  const items = ["a", "b", "c"].map((id) => frame(id, { width: "80px", height: "40px", background: "#88aaff" }));
  const flex = { display: "flex", "flex-wrap": "wrap", "align-content": "start", gap: "10px", padding: "8px 16px" };
  const boxes = ["one", "two", "three"].map((id, index) => frame(id, placed(100 + index * 70, 400, 60, 60)));
  const files = await window.openDesign([
    { id: "home", tree: { children: [frame("row", { ...placed(100, 100, 320, 200), ...flex }, items), ...boxes] } },
  ]);
  await showAtZoom(page, layer(page, "root"), 1);
  const rowStyle = () => savedLayer(files, "row")?.style;
  await clickBoard(page, 380, 270);
  // The pointer often moves slightly during a click. That must select the box below the handle, not drag the handle.
  await drag(page, await handleCenter("top"), { x: 0, y: 1 });
  await page.getByRole("treeitem", { name: "b", exact: true, selected: true }).waitFor();
  await clickBoard(page, 380, 270);
  await drag(page, await handleCenter("x"), { x: 50, y: 0 });
  await expect.poll(rowStyle).toMatchObject({ gap: "10px 60px" });
  await drag(page, await handleCenter("top"), { x: 0, y: 8 });
  await expect.poll(rowStyle).toMatchObject({ padding: "16px 16px 8px" });
  await page.keyboard.press("Control+z");
  await page.keyboard.press("Control+z");
  await expect.poll(rowStyle).toMatchObject(flex);

  const leftPositions = () => boxes.map(({ id = "" }) => savedLayer(files, id)?.style.left);
  // While the outer boxes are selected, the handle of the gap between them covers the centre of the middle one.
  for (const x of [130, 270, 200]) await clickBoard(page, x, 430, { shift: x > 130 });
  await drag(page, await handleCenter("x"), { x: 7, y: 0 }, { keys: ["Shift"] });
  await expect.poll(leftPositions).toEqual(["100px", "180px", "260px"]);
  await drag(page, await handleCenter("swap"), { x: 95, y: 0 });
  await expect.poll(leftPositions).toEqual(["180px", "100px", "260px"]);
});

test("a click fixes an Auto gap, and a grid of boxes has gap handles and swaps", async () => {
  const items = ["a", "b", "c"].map((id) => frame(id, { width: "60px", height: "40px" }));
  const spread = { ...placed(200, 100, 300, 120), display: "flex", "justify-content": "space-between" };
  const corners = [0, 1, 2, 3].map((index) => ({ x: 200 + (index % 2) * 76, y: 300 + Math.floor(index / 2) * 76 }));
  const cells = corners.map(({ x, y }, index) => frame(`cell-${index}`, placed(x, y, 60, 60)));
  const files = await window.openDesign([{ id: "home", tree: { children: [frame("row", spread, items), ...cells] } }]);
  await showAtZoom(page, layer(page, "root"), 1);
  await clickBoard(page, 300, 190);
  await page.getByText("Auto 60").waitFor();
  await page.locator('[data-spacing-handle="x"]').first().click();
  await expect.poll(() => savedLayer(files, "row")?.style.gap).toBe("0px 60px");

  const cellPositions = () =>
    cells.map(({ id = "" }) => savedLayer(files, id)?.style).map((at) => `${at?.left} ${at?.top}`);
  for (const [index, { x, y }] of corners.entries()) await clickBoard(page, x + 10, y + 10, { shift: index > 0 });
  await drag(page, await handleCenter("y"), { x: 0, y: 1 }); // A click between the layers keeps them selected.
  await drag(page, await handleCenter("y"), { x: 0, y: 8 });
  await expect.poll(cellPositions).toEqual(["200px 300px", "276px 300px", "200px 384px", "276px 384px"]);
  await drag(page, await handleCenter("swap"), { x: 90, y: 0 });
  await expect.poll(cellPositions).toEqual(["276px 300px", "200px 300px", "200px 384px", "276px 384px"]);
});

test("a guide is pulled from a ruler and pushed back, and boxes snap to it and to columns", async () => {
  const title = { id: "title", type: "text" as const, text: "Title", style: placed(600, 210, 100, 24) };
  const files = await window.openDesign([
    { id: "home", tree: { children: [frame("box", placed(100, 100, 60, 60)), title] } },
  ]);
  const board = () => files.readManifest().pages[0]?.artboards[0];
  await showAtZoom(page, layer(page, "root"), 1);
  await page.keyboard.press("Shift+R");
  const ruler = await centerOn(page.locator('[data-ruler="x"]'));
  const guideAt = await pointOnBoard(page, 600, 222);
  await drag(page, ruler, { x: 0, y: guideAt.y - ruler.y });
  await expect.poll(() => board()?.guides).toEqual({ x: [], y: [222] });
  // Clicks on the guide select the text below it, edit it, and place the caret. A click can move the pointer a little.
  for (let click = 0; click < 3; click++) {
    await drag(page, await pointOnBoard(page, 690, 222), { x: 0, y: click === 0 ? 2 : 0 });
    await page.waitForTimeout(600); // Not a double click.
  }
  await page.keyboard.type("s");
  await page.keyboard.press("Escape");
  await expect.poll(() => savedLayer(files, "title")?.text).toBe("Titles");

  await page.getByRole("treeitem", { name: "home" }).click();
  const grid = panelSection(page, "Layout grid");
  // The button disappears. Tab must go on to the new fields, not select the next layer.
  await page.getByRole("button", { name: "+ Columns" }).press("Enter");
  for (const control of ["Remove columns", "Count"]) {
    await page.keyboard.press("Tab");
    await page.getByLabel(control, { exact: true }).and(page.locator(":focus")).waitFor();
  }
  await grid.fillField("Count", "4");
  await expect.poll(() => board()?.layoutGrid).toEqual({ columns: { count: 4, gutter: 20, margin: 40 } });
  await grid.click("+ Square grid");
  await expectAccessible(page);
  await grid.click("Remove square grid");

  await showAtZoom(page, layer(page, "root"), 1);
  await drag(page, await pointOnBoard(page, 130, 130), { x: 128, y: 125 });
  await expect.poll(() => savedLayer(files, "box")?.style).toMatchObject({ left: "225px", top: "222px" });
  await page.locator('[data-ruler="x"]').getByText("285").waitFor();
  // The top edge of the box is on the guide. Dragging it must resize the box, not move the guide.
  await drag(page, await pointOnBoard(page, 255, 222), { x: 0, y: -50 });
  await expect.poll(() => savedLayer(files, "box")?.style).toMatchObject({ top: "172px", height: "110px" });
  await page.keyboard.press("Control+z");

  await page.keyboard.press("r");
  await drag(page, await pointOnBoard(page, 600, 222), { x: 50, y: 50 });
  await expect.poll(() => savedLayer(files, "rectangle")?.style).toMatchObject({ left: "600px", top: "222px" });
  await page.keyboard.press("Escape");

  await drag(page, await pointOnBoard(page, 500, 222), { x: 0, y: ruler.y - guideAt.y });
  await expect.poll(() => board()?.guides).toBeUndefined();
});
