import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { NODE_TAGS } from "../shared/design/artboard";
import { BOARD_DEFAULTS, elementResetCss } from "../shared/design/element-reset";
import type { DesignNodeInput, DesignStyle } from "../shared/design/types";
import { type Box, centerOf, moveBox } from "../src/design/model/geometry";
import { findNode } from "../src/design/model/layer-tree";
import { expectAccessible } from "./accessibility";
import { type DesignFiles, type DesignWindow, startDesignWindow } from "./design";
import { boxOf, centerOn, drag, expectHint, frame, layer, placed, showAtZoom, zoomOf } from "./design-canvas";

let window: DesignWindow;
let page: Page;
let files: DesignFiles;

beforeAll(async () => {
  window = await startDesignWindow();
  page = window.page;
});
afterAll(() => window?.stop());

const NO_SNAP = { keys: ["Control"] };
const overlay = (name: string) => page.locator(`[data-overlay="${name}"]`);
const handle = (name: string) => page.locator(`[data-resize-handle="${name}"]`);
const expectSavedLayer = (id: string) => expect.poll(() => findNode(files.readBoard("home"), id));

async function expectBox(locator: Locator, expected: Partial<Box>, tolerance = 0.6): Promise<void> {
  const boxDifference = async () => {
    const box: Record<string, number> = { ...(await boxOf(locator)) };
    return Object.entries(expected)
      .filter(([name, value]) => !(Math.abs((box[name] ?? Number.NaN) - value) <= tolerance))
      .map(([name, value]) => `${name} is ${box[name]}, not ${value}`);
  };
  await expect.poll(boxDifference).toEqual([]);
}

async function openBoard(...children: DesignNodeInput[]): Promise<void> {
  files = await window.openDesign([{ id: "home", tree: { children } }]);
  await layer(page, "root").waitFor();
}

async function clickLayer(id: string): Promise<void> {
  const { x, y } = await centerOn(layer(page, id));
  await page.mouse.click(x, y);
}

describe.each([0.3, 1, 4])("at zoom %s", (zoom) => {
  const toWindowDistance = (x: number, y: number) => ({ x: x * zoom, y: y * zoom });
  /** The maximum distance from an expected position, in window pixels. Positions are rounded to whole design pixels. */
  const tolerance = Math.max(1.1, 0.75 * zoom);
  const size: DesignStyle = { width: "24px", height: "24px", position: "absolute", "background-color": "#888888" };

  test("layers of every kind of placement follow a drag together, and it is one undo step", async () => {
    const layers = [
      frame("pinned", { ...size, right: "10px", top: "10px" }),
      frame("centred", { ...size, left: "calc(50% + 0px)", top: "50px", translate: "-50%" }),
      frame("turned", { ...size, left: "20px", top: "60px", transform: "rotate(30deg)" }),
      frame("flowing", { width: "24px", height: "24px", margin: "4px", "background-color": "#444444" }),
      frame("sharing", { width: "50%", height: "10px", "background-color": "#666666" }),
      { id: "words", type: "text" as const, text: "Hi", style: { "text-align": "center", "font-size": "10px" } },
      frame("inset", { position: "absolute", inset: "90px 20px 8px 70px", "background-color": "#222222" }),
      frame("middle", { ...size, inset: "0", margin: "auto" }),
    ];
    const unpositioned = frame("plain", { margin: "6px", border: "3px solid #00aa00", height: "90px" }, layers);
    await openBoard(frame("card", { ...placed(300, 200, 150, 120), border: "5px solid #aa0000" }, [unpositioned]));
    await showAtZoom(page, layer(page, "card"), zoom);
    const ids = ["pinned", "centred", "turned", "flowing", "sharing", "words", "inset", "middle"];
    const before = await Promise.all(ids.map((id) => boxOf(layer(page, id))));
    const expectMovedBy = async (by: { x: number; y: number }) => {
      for (const [index, box] of before.entries()) {
        await expectBox(layer(page, ids[index] ?? ""), moveBox(box, by), tolerance);
        await expectBox(overlay("selected").nth(index), await boxOf(layer(page, ids[index] ?? "")));
      }
    };

    await clickLayer("pinned");
    await page.keyboard.press("Control+a");
    await drag(page, await centerOn(layer(page, "turned")), toWindowDistance(20, 10), NO_SNAP);
    await expectMovedBy(toWindowDistance(20, 10));
    await expectSavedLayer("pinned").toMatchObject({ style: { right: "-10px", top: "20px" } });
    await expectSavedLayer("centred").toMatchObject({ style: { left: expect.stringContaining("calc(50%") } });

    await page.keyboard.press("Control+z");
    await expectMovedBy({ x: 0, y: 0 });
  });

  test("a layer lands where it is drawn, then resizes and rotates about the right points", async () => {
    const unpositioned = frame("plain", { margin: "8px", border: "6px solid #00aa00", height: "110px" });
    await openBoard(frame("card", { ...placed(300, 200, 170, 140), border: "5px solid #aa0000" }, [unpositioned]));
    await showAtZoom(page, layer(page, "card"), zoom);
    const card = await boxOf(layer(page, "card"));
    const drawn = moveBox({ ...toWindowDistance(40, 40), width: 70 * zoom, height: 60 * zoom }, card);
    const rectangle = layer(page, "rectangle");

    await page.keyboard.press("r");
    await drag(page, { x: drawn.x + drawn.width, y: drawn.y + drawn.height }, toWindowDistance(-70, -60));
    await expectBox(rectangle, drawn, tolerance);
    await expectSavedLayer("plain").toMatchObject({ children: [{ id: "rectangle" }] });

    await drag(page, await centerOn(handle("nw")), toWindowDistance(-10, -10), NO_SNAP);
    const resized = { ...moveBox(drawn, toWindowDistance(-10, -10)), width: 80 * zoom, height: 70 * zoom };
    await expectBox(rectangle, resized, tolerance);

    const center = centerOf(resized);
    const corner = await centerOn(page.locator('[data-rotate-handle="se"]'));
    const arm = { x: corner.x - center.x, y: corner.y - center.y };
    await drag(page, corner, { x: -arm.y - arm.x, y: arm.x - arm.y }, { keys: ["Shift"] });
    await expectSavedLayer("rectangle").toMatchObject({ style: { transform: "rotate(90deg)" } });

    // The layer's east edge now points down.
    const turned = await boxOf(rectangle);
    await drag(page, await centerOn(handle("e")), toWindowDistance(0, 20));
    await expectBox(rectangle, { ...turned, height: turned.height + 20 * zoom }, tolerance);
    await expectSavedLayer("rectangle").toMatchObject({ style: { width: "100px", height: "70px" } });
  });
});

test("the wheel and Space move the canvas, and a zoom keeps the point under the pointer", async () => {
  await openBoard(frame("dot", placed(200, 200, 20, 20)));
  const dot = layer(page, "dot");
  const start = await boxOf(dot);
  const anchor = centerOf(start);
  const zoom = await zoomOf(page);

  await page.mouse.move(anchor.x, anchor.y);
  await page.keyboard.down("Control");
  await page.mouse.wheel(0, -100);
  await page.keyboard.up("Control");
  await expect.poll(() => zoomOf(page)).toBeCloseTo(zoom * 1.25, 3);
  const zoomed = await boxOf(dot);
  expect(Math.hypot(centerOf(zoomed).x - anchor.x, centerOf(zoomed).y - anchor.y)).toBeLessThan(3);
  expect(await page.evaluate(() => devicePixelRatio * (visualViewport?.scale ?? 0))).toBe(1);

  await page.mouse.wheel(30, 40);
  await expectBox(dot, moveBox(zoomed, { x: -30, y: -40 }));
  await page.keyboard.down("Space");
  await drag(page, await centerOn(dot), { x: 30, y: 40 });
  await page.keyboard.up("Space");
  await expectBox(dot, zoomed);
  expect(await overlay("selected").count()).toBe(0);
  await expectAccessible(page);
});

test("a drag snaps to equal gaps, Alt shows distances, a marquee selects what it encloses, and a click one layer", async () => {
  const boxes = ["a", "b", "c"].map((id, index) => frame(id, placed(200 + index * 84, 200, 60, 60)));
  await openBoard(...boxes, frame("d", placed(520, 330, 60, 60)), frame("near", placed(150, 268, 45, 45)), {
    ...frame("lock", placed(200, 280, 30, 30)),
    locked: true,
  });
  await showAtZoom(page, layer(page, "c"), 1);

  await drag(
    page,
    await centerOn(layer(page, "d")),
    { x: -65, y: -128 },
    {
      async beforeRelease() {
        await expect.poll(() => overlay("distance").allTextContents()).toEqual(["24", "24", "24"]);
        expect(await overlay("line").count()).toBe(3);
      },
    },
  );
  await expectSavedLayer("d").toMatchObject({ style: { left: "452px", top: "200px" } });

  await page.keyboard.down("Alt");
  await layer(page, "a").hover();
  await expect.poll(() => overlay("distance").allTextContents()).toEqual(["192"]);
  await page.keyboard.up("Alt");
  await page.keyboard.press("ArrowRight"); // The window's menu bar must not have taken the focus.
  await expectSavedLayer("d").toMatchObject({ style: { left: "453px" } });

  const a = await boxOf(layer(page, "a"));
  await drag(page, { x: a.x - 20, y: a.y - 20 }, { x: 200, y: 150 });
  await expect.poll(() => overlay("selected").count()).toBe(2);
  await layer(page, "d").click({ modifiers: ["Shift"] });
  await expect.poll(() => overlay("selected").count()).toBe(3);
  await layer(page, "d").click({ position: { x: 9, y: 9 } }); // Away from the dot in the middle, which swaps layers.
  await expect.poll(() => overlay("selected").count()).toBe(1);

  // The pointer often moves slightly during a click. Beside a corner of the selected layer, that must select the layer
  // below, not rotate the selected one.
  await clickLayer("a");
  await drag(page, await centerOn(page.locator('[data-rotate-handle="sw"]')), { x: 1, y: 1 });
  await expectBox(overlay("selected"), await boxOf(layer(page, "near")));
  await expectSavedLayer("a").toMatchObject({ style: placed(200, 200, 60, 60) });
  expect(findNode(files.readBoard("home"), "a")?.style.transform).toBeUndefined();

  // A click on the outer part of a resize handle must keep the layer selected, so that the arrow key moves it.
  await handle("se").click({ position: { x: 6, y: 6 } });
  await page.keyboard.press("ArrowRight");
  await expectSavedLayer("near").toMatchObject({ style: placed(151, 268, 45, 45) });
});

test("a layer in a flex or grid frame is reordered, and a click with a tool inserts into the flow", async () => {
  const cells = (prefix: string) =>
    [1, 2, 3].map((number) => frame(`${prefix}${number}`, { width: "60px", height: "60px", background: "#999999" }));
  await openBoard(
    frame("row", { ...placed(200, 100, 400, 80), display: "flex", gap: "20px" }, cells("r")),
    frame("grid", { ...placed(200, 250, 200, 200), display: "grid", "grid-template-columns": "1fr 1fr" }, cells("g")),
    frame("wrap", { ...placed(500, 250, 140, 200), display: "flex", "flex-wrap": "wrap" }, cells("w")),
  );
  const expectOrder = (id: string, ids: string[]) =>
    expectSavedLayer(id).toMatchObject({ children: ids.map((each) => ({ id: each })) });
  const dragPast = async (id: string, otherId: string) => {
    const [from, to] = [await centerOn(layer(page, id)), await centerOn(layer(page, otherId))];
    const beforeRelease = () => overlay("insertion").waitFor();
    await drag(page, from, { x: to.x + 8 - from.x, y: to.y - from.y }, { beforeRelease });
  };

  await dragPast("r1", "r2");
  await expectOrder("row", ["r2", "r1", "r3"]);
  await dragPast("g1", "g3");
  await expectOrder("grid", ["g2", "g3", "g1"]);
  await dragPast("w1", "w3");
  await expectOrder("wrap", ["w2", "w3", "w1"]);

  const first = await boxOf(layer(page, "r2"));
  await page.keyboard.press("t");
  await page.mouse.click(first.x + first.width + 4, first.y + 10);
  await expectOrder("row", ["r2", "text", "r1", "r3"]);
});

test("a dropped picture lands under the pointer, inside the frame's border", async () => {
  await openBoard(frame("card", { ...placed(100, 100, 500, 400), border: "20px solid #aa0000" }));
  const at = await centerOn(layer(page, "card"));
  const dataTransfer = await page.evaluateHandle(() => {
    const transfer = new DataTransfer();
    transfer.items.add(new File(['<svg xmlns="http://www.w3.org/2000/svg"/>'], "logo.svg"));
    return transfer;
  });
  await layer(page, "card").dispatchEvent("drop", { dataTransfer, clientX: at.x, clientY: at.y });
  await expectBox(layer(page, "image"), at, 1.5);
  await expect.poll(() => layer(page, "image").getAttribute("src")).toMatch(/^data:image\/svg/);
});

test("layers can be drawn, and files dropped, on a board that is so small that it shows a picture", async () => {
  const card = frame("card", { width: "500px", height: "300px", margin: "50px" });
  await openBoard(frame("page", placed(100, 100, 600, 400), [card]));
  const board = page.locator('[data-design-artboard="home"]');
  await showAtZoom(page, board, 0.2);
  const at = await centerOn(board);
  const showPicture = async () => {
    await page.mouse.click(at.x, at.y - 100);
    await board.locator("> img").waitFor();
  };
  const size = { width: "100px", height: "50px" };
  await showPicture();
  await page.keyboard.press("p");
  await page.mouse.move(at.x, at.y);
  await layer(page, "card").waitFor();
  await page.mouse.click(at.x, at.y);
  await page.mouse.click(at.x + 20, at.y + 10);
  await page.mouse.move(0, 0);
  await page.keyboard.press("Escape");
  await expectSavedLayer("card").toMatchObject({ children: [{ style: { left: "250px", top: "150px", ...size } }] });

  await showPicture();
  await page.keyboard.press("r");
  await page.mouse.move(at.x, at.y);
  await layer(page, "card").waitFor();
  await drag(page, at, { x: 20, y: 10 });
  await expectSavedLayer("card").toMatchObject({ children: [{}, { style: size }] });
  await page.keyboard.press("Control+z");
  await expectHint(page, "To delete the artboard, select it first", () => page.keyboard.press("Delete"));
  await page.keyboard.press("Control+y");

  await showPicture();
  const dataTransfer = await page.evaluateHandle(() => {
    const transfer = new DataTransfer();
    transfer.items.add(new File(['<svg xmlns="http://www.w3.org/2000/svg"/>'], "logo.svg"));
    return transfer;
  });
  const pointer = { dataTransfer, clientX: at.x, clientY: at.y };
  await board.dispatchEvent("dragover", pointer);
  await layer(page, "card").dispatchEvent("drop", pointer);
  await expectSavedLayer("card").toMatchObject({ children: [{}, { children: [{ type: "image" }] }] });
});

test("boards are drawn, moved by their label and resized, and one without a file says so", async () => {
  files = await window.openDesign([
    { id: "home", name: "Home", tree: {} },
    { id: "broken", tree: {} },
  ]);
  files.write("artboards/broken.json", "{");
  await page.getByText("This artboard can't be shown").waitFor();
  const board = page.locator('[data-design-artboard="home"]');
  const expectBoardEntries = () => expect.poll(() => files.readManifest().pages[0]?.artboards);
  await showAtZoom(page, board, 0.25);

  await drag(page, await centerOn(page.locator('[data-board-label="home"]')), { x: -25, y: 3 });
  await expectBoardEntries().toMatchObject([{ x: -100, y: 0 }, {}]);
  await drag(page, await centerOn(handle("w")), { x: -25, y: 0 });
  await expectBoardEntries().toMatchObject([{ x: -200, y: 0, width: 900, height: 600 }, {}]);

  const { x, y, height } = await boxOf(board);
  await page.keyboard.press("r");
  await expectHint(page, "Draw inside an artboard, or use Frame (F) on the empty canvas to make one", () =>
    page.mouse.click(x, y + height + 50),
  );
  await page.keyboard.press("f");
  await drag(page, { x, y: y + height + 50 }, { x: 100, y: 50 });
  await expectBoardEntries().toMatchObject([{}, {}, { width: 400, height: 200 }]);
});

test("a board has the same styles as in a page of its own, and its tokens stay inside it", async () => {
  const style = { "border-width": "1px", "background-color": "var(--color-accent, var(--brand))" };
  // Block web fonts, because the page to compare with has none.
  await page.route("**/css2?*", (route) => route.abort());
  const children = NODE_TAGS.map((tag): DesignNodeInput => ({ id: tag, type: "text", tag, text: tag, style }));
  const tokens = ":root { --brand: #123456; } body { display: none; }";
  await window.openDesign([{ id: "home", tree: { children } }], { tokens });
  await layer(page, "root").waitFor();

  const defaults = Object.entries(BOARD_DEFAULTS).map(([property, value]) => `${property}:${value}`);
  const css = `${elementResetCss()} body{--brand:#123456;width:800px;position:relative;${defaults.join(";")}}`;
  const differences = await layer(page, "root").evaluate((root, pageCss) => {
    const standalone = document.body.appendChild(document.createElement("iframe")).contentDocument;
    standalone?.write(`<!doctype html><style>${pageCss}</style><body>${root.outerHTML}`);
    const ofCanvas =
      /^(--|cursor|pointer-events|user-select|transition|app-region|forced-color-adjust|scrollbar-width)/;
    return [...root.children].flatMap((element, index) => {
      const own = getComputedStyle(element);
      const plain = getComputedStyle(standalone?.body.firstElementChild?.children[index] ?? root);
      return [...own]
        .filter((name) => !ofCanvas.test(name) && own.getPropertyValue(name) !== plain.getPropertyValue(name))
        .map((name) => `${element.tagName} ${name}: ${own.getPropertyValue(name)}`);
    });
  }, css);
  await page.unrouteAll();
  expect(differences).toEqual([]);
});

test("viewport units refer to a screen of the board, also in tokens, and not to the app's window", async () => {
  const screen = frame("screen", { height: "calc(100vh - 20px)", width: "50vw" });
  const half = frame("half", { height: "var(--half)", width: "10dvh" });
  const tokens = ":root { --half: 50vh; }";
  const home = { id: "home", tree: { children: [screen, half] } };
  await window.openDesign([home, { ...home, id: "long", width: 1000, height: 2400 }], { tokens });
  const boardOf = (id: string) => page.locator(`[data-design-artboard="${id}"]`);
  await boardOf("long").waitFor(); // until then, the canvas shows the last design
  const sizesOn = async (board: string) => {
    // A board that is small or out of view has no layers.
    await showAtZoom(page, boardOf(board), 0.5);
    return Promise.all(
      ["screen", "half"].map((id) =>
        layer(page, id, board).evaluate(({ clientWidth, clientHeight }) => `${clientWidth} × ${clientHeight}`),
      ),
    );
  };
  expect(await sizesOn("home")).toEqual(["400 × 580", "60 × 300"]);
  expect(await sizesOn("long")).toEqual(["500 × 1430", "145 × 725"]);
});
