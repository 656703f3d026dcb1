import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Point } from "../src/design/model/geometry";
import { PLACEHOLDER_IMAGE } from "../src/design/model/new-layer";
import { expectAccessible } from "./accessibility";
import { type DesignWindow, startDesignWindow } from "./design";
import { boxOf, clickBoard, drag, expectHint, frame, layer, placed, pointOnBoard, showAtZoom } from "./design-canvas";
import { panelSection, savedLayer } from "./design-panel";

let window: DesignWindow;
let page: Page;

beforeAll(async () => {
  window = await startDesignWindow();
  page = window.page;
});
afterAll(() => window?.stop());

/** Returns the corners of a vector layer with straight lines, in window coordinates. */
function cornersOf(id: string): Promise<Point[]> {
  return layer(page, id).evaluate((svg: SVGSVGElement) =>
    [...(svg.querySelector("path")?.getAttribute("d") ?? "").matchAll(/[ML](\S+) (\S+)/g)].map(([, left, top]) => {
      const { x, y } = new DOMPoint(Number(left), Number(top)).matrixTransform(svg.getScreenCTM() ?? undefined);
      return { x, y };
    }),
  );
}

/** Returns a screenshot of 2 × 2 pixels at a point of the board, for comparison with that of another point. */
async function colorAt(x: number, y: number): Promise<string> {
  return (await page.screenshot({ clip: { ...(await pointOnBoard(page, x, y)), width: 2, height: 2 } })).toString(
    "base64",
  );
}

const expectNear = ({ x, y }: Point) => ({ x: expect.closeTo(x, -0.4), y: expect.closeTo(y, -0.4) });

test("shapes are drawn in every direction, and the pen draws a closed curve", async () => {
  const files = await window.openDesign([{ id: "home", tree: { children: [] } }]);
  await showAtZoom(page, layer(page, "root"), 1);
  for (const [index, by] of [
    { x: 80, y: 40 },
    { x: -80, y: 40 },
    { x: -80, y: -40 },
    { x: 80, y: -40 },
  ].entries()) {
    const from = await pointOnBoard(page, 200, 150);
    await page.keyboard.press("Shift+L");
    await drag(page, from, by);
    await expect
      .poll(async () => (await cornersOf(index === 0 ? "arrow" : `arrow-${index + 1}`)).slice(0, 2))
      .toEqual([expectNear(from), expectNear({ x: from.x + by.x, y: from.y + by.y })]);
  }
  await page.getByRole("button", { name: "More shapes" }).click();
  await page.getByRole("menuitemradio", { name: "Star" }).click();
  await drag(page, await pointOnBoard(page, 500, 200), { x: -100, y: -100 });
  await expect.poll(() => savedLayer(files, "star")?.style).toMatchObject({ width: "100px", height: "100px" });

  await page.keyboard.press("p");
  await clickBoard(page, 200, 400);
  await drag(page, await pointOnBoard(page, 300, 300), { x: 50, y: 0 });
  await clickBoard(page, 600, 500);
  await page.keyboard.press("Backspace");
  await clickBoard(page, 650, 500);
  await page.keyboard.press("Control+z");
  await clickBoard(page, 400, 400);
  await clickBoard(page, 203, 402);
  await expect
    .poll(() => savedLayer(files, "vector")?.paths?.[0]?.d)
    .toBe("M0 100 C0 100 50 0 100 0 C150 0 200 100 200 100 Z");
  await panelSection(page, "Fill").fillField("Fill", "#ff0000");
  await panelSection(page, "Stroke").fillField("Width", "6");
  await expect.poll(() => savedLayer(files, "vector")?.paths?.[0]).toMatchObject({ fill: "#ff0000", strokeWidth: 6 });
  await expectAccessible(page);

  // An unfinished path is kept when the window closes and when the user switches pages.
  const leaving = [
    ["vector-2", () => page.evaluate(() => dispatchEvent(new Event("beforeunload")))],
    ["vector-3", () => page.getByRole("button", { name: "Add page" }).click()],
  ] as const;
  for (const [id, leave] of leaving) {
    await page.getByRole("button", { name: "Pen (P)" }).click();
    await clickBoard(page, 500, 400);
    await clickBoard(page, 560, 480);
    await leave();
    await expect.poll(() => savedLayer(files, id)?.paths?.[0]?.d).toBe("M0 0 L60 80");
  }
});

test.each([
  { zoom: 1, transform: "none" },
  { zoom: 4, transform: "rotate(30deg)" },
])(
  "points of a resized vector are edited while the others stay (zoom $zoom, $transform)",
  async ({ zoom, transform }) => {
    const style = { position: "absolute", left: "300px", top: "250px", width: "90px", height: "60px", transform };
    const paths = [{ d: "M0 0H10V10H0Z", fill: "#88aaff", stroke: "#000000", strokeWidth: 2 }];
    const files = await window.openDesign([
      { id: "home", tree: { children: [{ id: "box", type: "vector", style, viewBox: "0 0 10 10", paths }] } },
    ]);
    await showAtZoom(page, layer(page, "box"), zoom);
    await clickBoard(page, 345, 280, { clickCount: 2 });
    await page.getByText("Drag points and handles").waitFor();
    const [first, second, third, fourth] = await cornersOf("box");
    if (!first || !second || !third || !fourth) throw new Error("The box has no four corners");

    const moved = { x: first.x - 40, y: first.y - 30 };
    await drag(page, first, { x: -40, y: -30 });
    await expect.poll(() => cornersOf("box")).toEqual([moved, second, third, fourth].map(expectNear));
    const middle = { x: (second.x + third.x) / 2, y: (second.y + third.y) / 2 };
    await page.mouse.click(middle.x, middle.y);
    await expect.poll(() => cornersOf("box")).toEqual([moved, second, middle, third, fourth].map(expectNear));
    await page.mouse.click(fourth.x, fourth.y);
    await page.keyboard.press("Delete");
    await expect.poll(() => cornersOf("box")).toEqual([moved, second, middle, third].map(expectNear));
    await page.mouse.dblclick(second.x, second.y);
    await expect
      .poll(() => savedLayer(files, "box")?.paths?.[0])
      .toMatchObject({ d: expect.stringContaining("C"), strokeWidth: 2 });

    await page.keyboard.press("Enter");
    for (let step = 0; step < 4; step++) await page.keyboard.press("Control+z");
    await expect.poll(() => savedLayer(files, "box")?.style).toEqual(style);
  },
);

test("a drawing with too many points to edit stays unchanged, instead of disappearing from its file", async () => {
  const d = `M10 10h380v200${"l-.02.1l-.01-.1".repeat(9000)}Z`;
  const map = { id: "map", type: "vector" as const, viewBox: "0 0 400 300", paths: [{ d, fill: "#88aa88" }] };
  const files = await window.openDesign([
    { id: "home", tree: { children: [{ ...map, style: placed(100, 100, 400, 300) }] } },
  ]);
  await showAtZoom(page, layer(page, "root"), 1);
  await clickBoard(page, 300, 150, { clickCount: 2 });
  await page.getByText("Drag points and handles").waitFor();
  const at = await pointOnBoard(page, 110, 110);
  await expectHint(page, "This drawing has too many points to edit", () => drag(page, at, { x: -30, y: -20 }));
  await page.keyboard.press("Enter");
  await page.keyboard.press("ArrowRight");
  await expect.poll(() => savedLayer(files, "map")).toMatchObject({ paths: map.paths, style: { left: "101px" } });
});

test("layers below the box of a diagonal line or of an empty border can be selected, and a drag in the line's box moves it", async () => {
  const line = {
    ...{ id: "line", name: "line", type: "vector" as const, viewBox: "0 0 300 300" },
    paths: [{ d: "M0 0 L300 300", stroke: "#000000", strokeWidth: 2 }],
    style: { position: "absolute", left: "100px", top: "100px", width: "300px", height: "300px" },
  };
  const card = frame("card", placed(300, 120, 80, 80));
  const note = { id: "note", name: "note", type: "text" as const, text: "Note", style: placed(140, 300, 105, 24) };
  const outline = { "background-color": "transparent", border: "2px solid #000000" };
  const border = frame("border", { ...placed(120, 280, 145, 64), ...outline });
  const files = await window.openDesign([{ id: "home", tree: { children: [card, note, border, line] } }]);
  await showAtZoom(page, layer(page, "root"), 1);
  const selected = (name: string) => page.getByRole("treeitem", { name, selected: true });
  await clickBoard(page, 340, 160);
  await selected("card").waitFor();
  await clickBoard(page, 253, 250);
  await selected("line").waitFor();
  await drag(page, await pointOnBoard(page, 340, 160), { x: 30, y: 0 }, { keys: ["Control"] });
  await expect.poll(() => savedLayer(files, "line")?.style.left).toBe("130px");
  // The menu there is that of the selected line: "Delete" must not remove what is below its box.
  const beside = await pointOnBoard(page, 400, 160);
  await page.mouse.click(beside.x, beside.y, { button: "right" });
  await page.getByRole("menuitem", { name: "Delete" }).waitFor();
  await page.keyboard.press("Escape");
  await selected("line").waitFor();
  await clickBoard(page, 340, 160);
  await selected("card").waitFor();

  await clickBoard(page, 121, 310);
  await selected("border").waitFor();

  // A click places the caret in the text that is being edited below the boxes.
  await clickBoard(page, 150, 310);
  await selected("note").waitFor();
  await page.keyboard.press("Enter");
  await clickBoard(page, 241, 310);
  await page.keyboard.type("s");
  await page.keyboard.press("Escape");
  await expect.poll(() => savedLayer(files, "note")?.text).toBe("Notes");

  // The caret is also placed if the pointer has not moved since the click that started the editing.
  await clickBoard(page, 215, 310);
  await page.waitForTimeout(600); // Not a double click.
  await page.mouse.down();
  await page.mouse.up();
  await page.keyboard.type("!");
  await page.keyboard.press("Escape");
  await expect.poll(() => savedLayer(files, "note")?.text).toBe("Notes!");
});

test("a press inside a border selects the layer that can be seen there, and the frame where there is none", async () => {
  const outline = { "background-color": "transparent", border: "2px solid #000000" };
  const words = (id: string) => ({ id, type: "text" as const, text: "Buy", style: { width: "30px" } });
  const line = {
    ...{ id: "line", name: "line", type: "vector" as const, viewBox: "0 0 200 200" },
    paths: [{ d: "M0 0 L200 200", stroke: "#000000", strokeWidth: 2 }],
    style: { ...placed(80, 80, 200, 200), "background-color": "transparent" },
  };
  const photo = {
    ...{ id: "photo", name: "photo", type: "image" as const, src: PLACEHOLDER_IMAGE },
    style: placed(400, 40, 200, 160),
  };
  const ring = {
    ...{ id: "ring", name: "ring", type: "vector" as const, viewBox: "0 0 120 120" },
    paths: [{ d: "M0 60A60 60 0 1 1 120 60A60 60 0 1 1 0 60Z", stroke: "#000000", strokeWidth: 2 }],
    style: { ...placed(120, 340, 120, 120), "background-color": "transparent" },
  };
  const layers = [
    frame("badge", placed(200, 100, 40, 40)),
    line,
    frame("border", { ...placed(60, 60, 260, 240), ...outline }, [words("title")]),
    photo,
    frame("button", { ...placed(420, 80, 160, 60), ...outline }, [words("label")]),
    frame("new-button", { ...placed(420, 150, 160, 40), ...outline }),
    { ...words("monogram"), name: "monogram", style: placed(140, 388, 80, 24) },
    ring,
    frame("hidden", placed(500, 340, 20, 20)),
    frame("card", placed(400, 300, 200, 200), [
      frame("row", { ...placed(20, 20, 160, 60), ...outline }, [words("cell")]),
    ]),
  ];
  const files = await window.openDesign([{ id: "home", tree: { children: layers } }]);
  await showAtZoom(page, layer(page, "root"), 1);
  for (const [x, y, name] of [
    [220, 120, "badge"],
    [180, 180, "line"],
    [100, 250, "border"], // in the box of the line, but beside it
    [500, 110, "button"], // on the photo that is its background
    [510, 350, "row"], // above a layer that the card hides
    [180, 400, "monogram"],
    [180, 360, "ring"], // where nothing is below it
    [500, 170, "photo"],
  ] as const) {
    await clickBoard(page, x, y);
    await page.getByRole("treeitem", { name, selected: true }).waitFor();
  }

  // A new label belongs to the button, although a click there selects the photo below.
  await page.keyboard.press("t");
  await clickBoard(page, 500, 170);
  await page.keyboard.type("Book");
  await page.keyboard.press("Escape");
  await expect.poll(() => savedLayer(files, "new-button")?.children?.[0]?.text).toBe("Book");
});

test("a circle is subtracted from a square, and the result masks a picture that can still be clicked", async () => {
  const picture = {
    id: "picture",
    type: "image" as const,
    src: PLACEHOLDER_IMAGE,
    style: { ...placed(150, 20, 200, 200), "background-color": "#ff0000" },
  };
  const shapes = [
    frame("square", placed(40, 40, 200, 160)),
    frame("circle", { ...placed(60, 60, 80, 80), "border-radius": "50%" }),
  ];
  const note = frame("note", { width: "30px", height: "20px", "background-color": "#00ff00" });
  const layers = [...shapes, picture, note];
  const card = frame("card", { ...placed(100, 100, 400, 300), border: "10px solid black" }, layers);
  const files = await window.openDesign([{ id: "home", tree: { children: [card] } }]);
  await showAtZoom(page, layer(page, "root"), 1);
  const before = await boxOf(layer(page, "square"));
  await clickBoard(page, 160, 290);
  await clickBoard(page, 210, 210, { shift: true });
  await panelSection(page, "Combine shapes").click("Subtract");
  await expect
    .poll(() => boxOf(layer(page, "subtract")))
    .toMatchObject({ ...expectNear(before), width: expect.closeTo(200, 0) });

  const [cardColor, pictureColor] = [await colorAt(470, 370), await colorAt(300, 160)];
  await page.getByRole("switch", { name: "Use as mask" }).click();
  await expect.poll(() => savedLayer(files, "subtract")?.mask).toBe(true);
  await expect.poll(() => colorAt(420, 160)).toBe(cardColor);
  await expect.poll(() => colorAt(300, 160)).toBe(pictureColor);
  expect(pictureColor).not.toBe(cardColor);
  await panelSection(page, "Layout").choose("Width mode", "Fill");
  await page.getByText("Masks nothing without a width and height in pixels").waitFor();
  await page.keyboard.press("ControlOrMeta+z");
  await clickBoard(page, 300, 180);
  await page.getByRole("treeitem", { name: "Image", selected: true }).waitFor();
  await clickBoard(page, 420, 200);
  await page.getByRole("treeitem", { name: "card", selected: true }).waitFor();

  // The mask would hide a layer that is drawn beside it, or dragged there out of the flow.
  await page.keyboard.press("r");
  await drag(page, await pointOnBoard(page, 400, 320), { x: 50, y: 40 });
  const order = () => savedLayer(files, "card")?.children?.map(({ id }) => id);
  await expect.poll(order).toEqual(["rectangle", "subtract", "picture", "note"]);
  await clickBoard(page, 120, 118);
  await page.getByRole("treeitem", { name: "note", selected: true }).waitFor();
  await drag(page, await pointOnBoard(page, 120, 118), { x: 290, y: 90 });
  await expect.poll(order).toEqual(["rectangle", "note", "subtract", "picture"]);
});

test("a mask clips where its layer is: pinned, rotated, rounded and beyond its frame", async () => {
  const red = { "background-color": "#ff0000" };
  const size = { position: "absolute", width: "300px", height: "80px" };
  const pins = { right: "-100px", top: "calc(50% - 40px)" };
  // An upright ellipse centred at (450, 300) of the board, which extends 50 px above and below its frame.
  const mask = {
    ...frame("mask", { ...size, ...pins, "border-radius": "50%", transform: "rotate(90deg)" }),
    mask: true,
  };
  const card = frame("card", { ...placed(100, 200, 400, 200), "background-color": "transparent" }, [
    mask,
    frame("paint", { ...placed(0, -100, 600, 400), ...red }),
  ]);
  await window.openDesign([
    { id: "home", tree: { children: [card, frame("sample", { ...placed(200, 20, 40, 40), ...red })] } },
  ]);
  await showAtZoom(page, layer(page, "root"), 1);
  const painted = await colorAt(220, 40);
  const points = { centre: [450, 300], aboveFrame: [450, 170], beside: [380, 300], corner: [482, 190] } as const;
  const shownPoints = async () => {
    const shown: string[] = [];
    for (const [name, [x, y]] of Object.entries(points)) if ((await colorAt(x, y)) === painted) shown.push(name);
    return shown;
  };
  await expect.poll(shownPoints).toEqual(["centre", "aboveFrame"]);
});

test("what a round mask hides of a photo covers no other layer, and layers drawn at its corners are visible", async () => {
  const style = { position: "absolute", left: "102px", top: "281px", "font-size": "16px" };
  const name = { id: "name", type: "text" as const, name: "name", text: "Ann", style };
  const photo = { id: "photo", type: "image" as const, src: PLACEHOLDER_IMAGE, style: placed(80, 80, 240, 240) };
  const files = await window.openDesign([{ id: "home", tree: { children: [name] } }]);
  await showAtZoom(page, layer(page, "root"), 1);
  await page.keyboard.press("o");
  await drag(page, await pointOnBoard(page, 100, 100), { x: 200, y: 200 });
  await page.getByRole("switch", { name: "Use as mask" }).click();
  await expect.poll(() => savedLayer(files, "ellipse")?.mask).toBe(true);
  const root = files.readBoard("home");
  files.writeBoard("home", { ...root, children: [...(root.children ?? []), photo] });
  await layer(page, "photo").waitFor();

  const expectSelected = (layerName: string) =>
    page.getByRole("treeitem", { name: layerName, selected: true }).waitFor();
  await clickBoard(page, 115, 290);
  await expectSelected("name");
  await clickBoard(page, 115, 290);
  await page.locator('[data-node="name"][contenteditable]').waitFor();
  await clickBoard(page, 104, 290); // Places the caret.
  await page.keyboard.type("Jo");
  await clickBoard(page, 200, 200);
  await expect.poll(() => savedLayer(files, "name")?.text).toBe("JoAnn");
  await expectSelected("Image");

  await page.keyboard.press("r");
  await drag(page, await pointOnBoard(page, 275, 105), { x: 50, y: 18 });
  await page.keyboard.press("r");
  await drag(page, await pointOnBoard(page, 190, 110), { x: 10, y: 10 });
  const order = () => files.readBoard("home").children?.map(({ id }) => id);
  await expect.poll(order).toEqual(["name", "rectangle", "ellipse", "photo", "rectangle-2"]);
});
