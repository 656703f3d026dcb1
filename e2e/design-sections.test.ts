import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { DesignNodeInput, DesignStyle } from "../shared/design/types";
import { fillsOf, fillsToCss } from "../src/design/model/paint/fills";
import { firstShadowOf, withFirstShadow } from "../src/design/model/paint/shadows";
import { strokesOf, strokesToCss } from "../src/design/model/paint/strokes";
import { setStyleEntries } from "../src/design/model/style-patch";
import { expectAccessible } from "./accessibility";
import { type DesignFiles, type DesignWindow, startDesignWindow } from "./design";
import { boxOf, centerOn, drag, frame, layer, placed, zoomOf } from "./design-canvas";
import { panelSection, savedLayer } from "./design-panel";

let designWindow: DesignWindow;
let page: Page;
let files: DesignFiles;
beforeAll(async () => {
  designWindow = await startDesignWindow();
  page = designWindow.page;
});
afterAll(() => designWindow?.stop());

async function openBoard(...children: DesignNodeInput[]) {
  files = await designWindow.openDesign([{ id: "home", name: "Home", tree: { children } }]);
}
const section = (title: string) => panelSection(page, title);
const expectSavedStyle = (id: string) => expect.poll(() => savedLayer(files, id)?.style);
/** Selects a layer. Clicks on the card's padding, because its children may cover its centre. */
const selectLayer = (id: string) => layer(page, id).click(id === "card" ? { position: { x: 6, y: 6 } } : {});
const undo = () => page.keyboard.press("ControlOrMeta+z");

test("a card is styled with the panel alone, and a drag or a typed value is one undo step", async () => {
  await openBoard(frame("card", placed(50, 50, 300, 300)), {
    id: "photo",
    type: "image",
    src: "https://x.invalid/a.png",
    style: placed(450, 50, 200, 120),
  });
  await selectLayer("card");
  const [flex, appearance, border, shadow] = [
    section("Flex"),
    section("Appearance"),
    section("Border"),
    section("Shadow"),
  ];
  await section("Layout").field("W").fill("320");
  await page.keyboard.press("Tab");
  await page.keyboard.type("310");
  await page.keyboard.press("Enter");
  await expectSavedStyle("card").toMatchObject({ width: "320px", height: "310px" });
  await undo();
  await undo();
  await section("Layout").fillField("W", "");
  expect(await section("Layout").field("W").inputValue(), "an emptied width does not hide the card").toBe("300");
  await flex.click("Use flex layout (⇧A)");
  await flex.fillField("Gap", "8");
  await flex.fillField("↔", "20");
  await flex.click("Padding for each side");
  await flex.fillField("T", "5");
  await flex.click("Bottom center", "radio");
  await appearance.fillField("Radius", "12");
  await border.click("Add border");
  await border.click("Add another border");
  await shadow.click("Add shadow");
  await shadow.fillField("Y", "9");
  for (const declaration of ["font-family: Lora", "Z-Index : 3;"]) {
    await section("Other styles").click("Add a CSS property");
    await section("Other styles").fillField("CSS property", declaration);
  }
  await section("Other styles").fillField("font-family", ""); // Only texts have a font control.
  await expectSavedStyle("card").toEqual({
    ...placed(50, 50, 300, 300),
    display: "flex",
    "flex-direction": "column",
    "justify-content": "flex-end",
    "align-items": "center",
    gap: "8px",
    padding: "5px 20px 0px 20px",
    "border-radius": "12px",
    border: "1px solid #e5e5e5",
    "box-shadow": "0 0 0 2px #ffffff, 0px 9px 16px 0px rgba(0, 0, 0, 0.15)",
    "z-index": "3",
  });
  await expectAccessible(page);

  for (const text of ["NaN", "a{b}", "var(--a, {b})"]) {
    await appearance.fillField("Radius", text);
    expect(await appearance.field("Radius").inputValue()).toBe("12");
  }
  const radius = () => layer(page, "card").evaluate((card) => card.style.borderRadius);
  await drag(
    page,
    await centerOn(appearance.region.getByText("Radius")),
    { x: 20, y: 0 },
    {
      beforeRelease: () => expect.poll(radius).toBe("32px"),
    },
  );
  await undo();
  await expect.poll(radius).toBe("12px");

  await selectLayer("photo");
  await section("Image").click("Contain", "radio");
  await section("Image").click("Bottom left");
  await section("Image").fillField("Alt text", "A hill");
  await section("Image").click("Use a link");
  await page.keyboard.type("https://x.invalid/b.png");
  await page.keyboard.press("Enter");
  await expect
    .poll(() => savedLayer(files, "photo"))
    .toMatchObject({
      src: "https://x.invalid/b.png",
      alt: "A hill",
      style: { "object-fit": "contain", "object-position": "0% 100%" },
    });
  await expectAccessible(page);
});

test("children keep Fill, Fit and their sizes through row, grid and column, and a pinned box follows its frame", async () => {
  const words = { id: "words", type: "text", text: "Words", style: { "align-self": "flex-start" } } as const;
  const fixed = frame("fixed", { width: "60px", height: "40px", background: "tan" });
  const filling = frame("filling", { height: "30px", background: "teal" });
  const title = { id: "title", type: "text", text: "Title", style: { width: "100%", "text-align": "center" } } as const;
  const column = { ...placed(50, 50, 400, 300), display: "flex", "flex-direction": "column", padding: "30px" };
  await openBoard(frame("card", column, [filling, words, fixed, title]));
  const layout = section("Layout");
  async function expectSizesKept() {
    await selectLayer("filling");
    await expect.poll(() => layout.control("Width mode").getAttribute("aria-description")).toBe("Fill");
    expect(await layout.field("H").inputValue()).toBe("30");
    await selectLayer("words");
    await expect.poll(() => layout.region.getByText("Fit", { exact: true }).count()).toBe(2);
    await selectLayer("fixed");
    await expect.poll(() => layout.field("W").inputValue()).toBe("60");
    await selectLayer("card");
  }
  for (const id of ["filling", "title"]) {
    await selectLayer(id);
    const filled = await boxOf(layer(page, id));
    await layout.click("Absolute position", "switch");
    await expectSavedStyle(id).toMatchObject({ position: "absolute" });
    expect(await boxOf(layer(page, id))).toEqual(filled);
    await undo();
  }

  await page.keyboard.press("Escape"); // Selects the card.
  await section("Flex").click("Row", "radio");
  await expectSizesKept();
  await section("Flex").click("Remove flex");
  await section("Flex").click("Use grid layout");
  await section("Grid").fillField("Columns", "3");
  await expectAccessible(page);
  await expectSizesKept();
  await section("Grid").click("Remove grid");
  await section("Flex").click("Use flex layout (⇧A)");
  await expectSavedStyle("card").toMatchObject({ "flex-direction": "column" });
  await expectSizesKept();

  await selectLayer("fixed");
  const before = await boxOf(layer(page, "fixed"));
  await layout.click("Absolute position", "switch");
  await layout.choose("↔", "Right");
  const fixedLayerX = async () => (await boxOf(layer(page, "fixed"))).x;
  await expectSavedStyle("fixed").toMatchObject({ position: "absolute", right: expect.any(String) });
  expect(await fixedLayerX()).toBeCloseTo(before.x, 0);
  await selectLayer("card");
  await layout.fillField("W", "500");
  await expect.poll(fixedLayerX).toBeCloseTo(before.x + 100 * (await zoomOf(page)), 0);
  await selectLayer("fixed");
  await section("Frame").click("Align right");
  await expectSavedStyle("fixed").toMatchObject({ right: "0px" });
  await layout.choose("↔", "Left and right");
  await layout.click("Absolute position", "switch");
  await expectSavedStyle("fixed").toMatchObject({ width: "60px" });
});

test("layers that were drawn on an artboard keep their places in its flex layout and follow its gap", async () => {
  await openBoard(frame("title", placed(40, 40, 200, 30)), frame("card", placed(40, 90, 300, 120)));
  const before = await boxOf(layer(page, "card"));
  await page.getByRole("treeitem", { name: "Home", exact: true }).click();
  await section("Flex").click("Use flex layout (⇧A)");
  await expectSavedStyle("card").not.toHaveProperty("position");
  expect(await boxOf(layer(page, "card"))).toEqual(before);
  expect(files.readBoard("home").style.padding).toBe("40px");
  await section("Flex").fillField("Gap", "45");
  const cardY = async () => (await boxOf(layer(page, "card"))).y;
  await expect.poll(cardY).toBeCloseTo(before.y + 25 * (await zoomOf(page)), 0);
});

test("a layer that fits its content does not break into two lines at the right edge or in the middle", async () => {
  const word = (id: string) => frame(id, { display: "inline-block", width: "30.2px", height: "20px" });
  const style = { position: "absolute", left: "20px", top: "10px", "padding-left": "40px" };
  const row = { ...placed(40, 140, 200, 60), display: "flex", "justify-content": "flex-end", "align-items": "start" };
  await openBoard(
    frame("bar", placed(40, 40, 200, 60), [frame("label", style, [word("one"), word("two")])]),
    frame("row", row, [frame("link", { "padding-left": "40px" }, [word("three"), word("four")])]),
  );
  const label = layer(page, "label");
  const expectOneLineAt = async (left: string, id = "label") => {
    await expectSavedStyle(id).toMatchObject({ left });
    expect(await layer(page, id).evaluate((element) => element.clientHeight)).toBeLessThan(40);
  };
  await label.click({ position: { x: 8, y: 8 } });
  await section("Frame").click("Align right");
  await expectOneLineAt("99px"); // The exact position is 99.6px, but at 100px, the label would be too wide.
  await section("Frame").click("Align left");
  await expectSavedStyle("label").toMatchObject({ left: "0px" });
  const [{ x, y }, zoom] = [await boxOf(label), await zoomOf(page)];
  await drag(page, { x: x + 20 * zoom, y: y + 10 * zoom }, { x: 99 * zoom, y: 0 });
  await expectOneLineAt("99px");
  await section("Layout").choose("↔", "Center");
  await expectOneLineAt("calc(50% + 49.19px)");
  await page.keyboard.press("ControlOrMeta+x");
  await page.keyboard.press("ControlOrMeta+v"); // Pastes it onto the board, where it is not centred.
  await expectOneLineAt("139px");
  await expectSavedStyle("label").not.toHaveProperty("translate");
  await layer(page, "link").click({ position: { x: 8, y: 8 } });
  await section("Layout").click("Absolute position", "switch");
  await expectOneLineAt("99px", "link");
});

test("“Fit” is offered only for frames with content in their flow, because others would collapse", async () => {
  await openBoard(
    frame("drawn", placed(40, 40, 200, 60), [frame("dot", placed(10, 10, 20, 20))]),
    frame("card", { ...placed(40, 140, 300, 120), display: "flex" }, [{ type: "text", text: "Words" }]),
  );
  for (const [id, modes] of [
    ["drawn", 2],
    ["card", 3],
  ] as const) {
    await page.getByRole("treeitem", { name: id, exact: true }).click();
    await section("Layout").click("Width mode");
    await page.getByRole("menuitemradio", { name: "Fill" }).waitFor();
    expect(await page.getByRole("menuitemradio").count()).toBe(modes);
    await page.keyboard.press("Escape");
  }
});

test("a card that clips its content keeps its height in a column that is too short for it", async () => {
  const card = frame("card", { padding: "10px" }, [{ id: "name", type: "text", text: "Tomato pasta" }]);
  const photo = frame("photo", { height: "90px", "flex-shrink": "0", background: "tan" });
  await openBoard(
    frame("list", { ...placed(50, 50, 200, 100), display: "flex", "flex-direction": "column" }, [card, photo]),
  );
  await page.getByRole("treeitem", { name: "card", exact: true }).click();
  const before = await boxOf(layer(page, "card"));
  await section("Flex").click("Clip content", "switch");
  await expectSavedStyle("card").toHaveProperty("overflow");
  expect(await boxOf(layer(page, "card"))).toEqual(before);

  await section("Flex").click("Clip content", "switch");
  await section("Layout").click("Absolute position", "switch");
  await section("Flex").click("Clip content", "switch");
  await section("Layout").click("Absolute position", "switch");
  await expectSavedStyle("card").not.toHaveProperty("position");
  expect((await boxOf(layer(page, "card"))).height, "also if it joins the column later").toBe(before.height);
});

test("a chat that fills its screen makes room for the message box when it clips its content", async () => {
  const messages = Array.from({ length: 9 }, (_, index) => ({ id: `message-${index}`, text: "Hello" }));
  await openBoard(
    frame("screen", { ...placed(50, 50, 200, 100), display: "flex", "flex-direction": "column" }, [
      frame("chat", { flex: "1" }, messages),
      frame("box", { height: "30px", "flex-shrink": "0", background: "tan" }),
    ]),
  );
  await page.getByRole("treeitem", { name: "chat", exact: true }).click();
  await section("Flex").click("Clip content", "switch");
  const bottomOf = async (id: string) => {
    const { y, height } = await boxOf(layer(page, id));
    return y + height;
  };
  await expect.poll(() => bottomOf("box")).toBeCloseTo(await bottomOf("screen"), 0);
});

test("layers that filled their frame have the expected size after they were pasted elsewhere", async () => {
  const column = { display: "flex", "flex-direction": "column", padding: "20px" };
  const photoSize = { width: "100%", height: "60px" };
  const photo = { id: "photo", type: "image", src: "https://x.invalid/a.png", style: photoSize } as const;
  const line = frame("line", { height: "10px", background: "tan" });
  const button = frame("button", { flex: "1 1 0", height: "30px", background: "tan" });
  await openBoard(
    frame("list", { ...placed(50, 50, 240, 200), ...column }, [line, photo]),
    frame("row", { ...placed(50, 300, 240, 60), display: "flex" }, [button]),
    frame("menu", { ...placed(50, 400, 240, 60), display: "flex" }, [frame("logo", { width: "60px" })]),
    frame("card", { ...placed(400, 50, 240, 200), ...column, "align-items": "flex-start" }),
    frame("narrow", { ...placed(400, 300, 70, 60), ...column, padding: "0" }, [
      frame("upper", { height: "30px", background: "tan" }),
      frame("lower", { height: "30px", background: "teal" }),
    ]),
  );
  await selectLayer("line");
  await page.keyboard.press("ControlOrMeta+c");
  await selectLayer("card");
  await page.keyboard.press("ControlOrMeta+v");
  await expectSavedStyle("line-2").toMatchObject({ "align-self": "stretch", height: "10px" });
  await page.getByRole("treeitem", { name: "row", exact: true }).click();
  await page.keyboard.press("ControlOrMeta+v");
  await expectSavedStyle("line-3").toMatchObject({ flex: "1 1 0", height: "10px" });
  await page.getByRole("treeitem", { name: "menu", exact: true }).click();
  await page.keyboard.press("ControlOrMeta+v");
  await expectSavedStyle("line-4").toMatchObject({ flex: "1 1 0", height: "10px" });
  // Each of these two layers is 70 pixels wide, but an equal share of the row with both is 60 pixels.
  await selectLayer("upper");
  await layer(page, "lower").click({ modifiers: ["Shift"] });
  await page.keyboard.press("ControlOrMeta+c");
  await page.getByRole("treeitem", { name: "row", exact: true }).click();
  await page.keyboard.press("ControlOrMeta+v");
  await expectSavedStyle("lower-2").toMatchObject({ flex: "1 1 0", height: "30px" });
  await selectLayer("button");
  await page.keyboard.press("ControlOrMeta+c");
  await selectLayer("card");
  await page.keyboard.press("ControlOrMeta+v");
  await expect.poll(async () => (await boxOf(layer(page, "button-2"))).height).toBeCloseTo(30 * (await zoomOf(page)));
  await selectLayer("photo");
  await page.keyboard.press("ControlOrMeta+c");
  await layer(page, "root").click({ position: { x: 6, y: 6 } });
  await page.keyboard.press("ControlOrMeta+v");
  await expectSavedStyle("photo-2").toMatchObject({ width: "200px", height: "60px" });
  await page.getByRole("treeitem", { name: "row", exact: true }).click();
  await page.keyboard.press("ControlOrMeta+v");
  await expectSavedStyle("photo-3").toMatchObject({ flex: "1 1 0", height: "60px" });
});

test("Fill fixes a hugging parent, a typed value stays with its layer, and an edit reaches every selected layer", async () => {
  const box = { width: "60px", height: "40px", background: "tan" };
  const row = { position: "absolute", left: "50px", top: "50px", display: "flex", padding: "20px" };
  await openBoard(frame("card", row, [frame("first", box), frame("second", box)]));
  const layout = section("Layout");
  await selectLayer("card");
  await selectLayer("first");
  await layout.choose("Width mode", "Fill");
  await expectSavedStyle("card").toEqual({ ...row, width: "160px" });

  await layout.click("+ Min and max size");
  await layout.field("Max W").fill("50");
  await selectLayer("second");
  await expectSavedStyle("first").toMatchObject({ flex: "1 1 0", "max-width": "50px" });

  await layer(page, "first").click({ modifiers: ["Shift"] });
  await section("Appearance").fillField("Radius", "4");
  await expectSavedStyle("first").toMatchObject({ "border-radius": "4px" });
  await expectSavedStyle("second").toEqual({ ...box, "border-radius": "4px" });
});

test("fills are stacked, reordered and hidden, and a stop is dragged past its neighbour", async () => {
  await openBoard(
    frame("card", { ...placed(50, 50, 300, 300), "background-image": "linear-gradient(red 10%, tan, blue)" }),
  );
  await selectLayer("card");
  const fill = section("Fill");
  const firstStop = fill.region.getByRole("slider", { name: "Stop 1" });
  await fill.region.getByRole("slider", { name: "Stop 3" }).scrollIntoViewIfNeeded();
  await drag(page, await centerOn(firstStop), { x: 140, y: 0 });
  await expectSavedStyle("card").toMatchObject({
    "background-image": expect.stringMatching(/tan 55%, red 7\d%, blue 100%/),
  });
  await expectAccessible(page);
  await undo();
  await expectSavedStyle("card").toMatchObject({ "background-image": "linear-gradient(red 10%, tan, blue)" });

  await fill.click("Add a fill");
  await fill.click("Image", "radio");
  await expectAccessible(page);
  await fill.fillField("URL", "https://x.invalid/a (1).png");
  await fill.click("Move down");
  await fill.click("Hide fill");
  await expectSavedStyle("card").toMatchObject({
    "background-color": "#d9d9d9",
    "background-image": "linear-gradient(180deg, red 10%, tan 55%, blue 100%), url(https://x.invalid/a%20%281%29.png)",
    "background-size": "0px 0px, cover",
  });
});

const DOT = `url(data:image/svg+xml;base64,${btoa('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><circle r="7"/></svg>')})`;
const WRITTEN_STYLES: readonly DesignStyle[] = [
  { background: "linear-gradient(to right, red 10% 30%, gold, blue)" },
  { background: "radial-gradient(circle at 20% 30%, red, transparent 60%), conic-gradient(from 0.25turn, red, blue)" },
  { background: "repeating-linear-gradient(45deg, red 0 4px, blue 4px 8px)" },
  { background: `tan ${DOT} right bottom / contain no-repeat` },
  { background: `${DOT} 0 0 / 20px, linear-gradient(red, red) center / 50% 50% no-repeat, #eee` },
  { border: "dashed 3px rgb(0 0 255)", "box-shadow": "0 0 0 2px red, 0 0 0 5px gold, 0 4px 6px black" },
  { "box-shadow": "0 4px 16px black, 0 1px 2px red" },
  { "box-shadow": "red 2px 3px 4px inset" },
];

test("paint that is read and written back gives the same picture", async () => {
  async function pictureOf(style: DesignStyle): Promise<Buffer> {
    await page.evaluate(
      async (declarations) => {
        const stage = document.getElementById("stage") ?? document.body.appendChild(document.createElement("div"));
        stage.id = "stage";
        stage.style.cssText = "position: fixed; left: 0; top: 0; z-index: 9999; padding: 30px; background: white";
        const box = document.createElement("div");
        for (const [name, value] of Object.entries(declarations)) box.style.setProperty(name, value);
        stage.replaceChildren(box);
        const images = getComputedStyle(box).backgroundImage.matchAll(/url\("(.*?)"\)/g);
        await Promise.all(Array.from(images, ([, src = ""]) => Object.assign(new Image(), { src }).decode()));
      },
      { width: "120px", height: "70px", ...style },
    );
    return page.locator("#stage").screenshot();
  }
  const blank = await pictureOf({});
  for (const style of WRITTEN_STYLES) {
    const strokes = strokesOf(style);
    // Pass an empty list as the previous strokes; otherwise unchanged strokes would be copied instead of written.
    const withoutStrokes = setStyleEntries(style, strokesToCss([], style));
    const painted = setStyleEntries(style, { ...fillsToCss(fillsOf(style)), ...strokesToCss(strokes, withoutStrokes) });
    const shadows = painted["box-shadow"];
    const rewritten = setStyleEntries(painted, {
      "box-shadow": withFirstShadow(shadows, firstShadowOf(shadows) ?? null),
    });
    const picture = await pictureOf(style);
    expect(picture.equals(blank)).toBe(false);
    expect((await pictureOf(rewritten)).equals(picture), JSON.stringify(rewritten)).toBe(true);
  }
});
