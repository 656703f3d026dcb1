import { readFileSync } from "node:fs";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { rootTokens } from "../shared/design/tokens/token-blocks";
import { unitsToPixels } from "../shared/design/viewport-units";
import { expectAccessible } from "./accessibility";
import { type DesignWindow, startDesignWindow } from "./design";
import { expectHint, frame, layer, placed } from "./design-canvas";
import { panelSection, savedLayer } from "./design-panel";

let designWindow: DesignWindow;
let page: Page;
beforeAll(async () => {
  designWindow = await startDesignWindow();
  page = designWindow.page;
});
afterAll(() => designWindow?.stop());

const text = (id: string, style = {}) => ({ id, type: "text" as const, name: id, text: id, style });
const layersPanel = () => page.getByLabel("Pages and layers");
const selectLayer = (id: string, board = "home") => layer(page, id, board).click();
const selectFrame = (id: string) => layer(page, id, "home").click({ position: { x: 9, y: 16 } });
const expectCss = (id: string, board: string, property: string) =>
  expect.poll(() =>
    layer(page, id, board).evaluate((element, name) => getComputedStyle(element).getPropertyValue(name), property),
  );

async function enterText(label: string, value: string) {
  await page.getByRole("textbox", { name: label, exact: true }).fill(value);
  await page.keyboard.press("Enter");
}

async function createFromMenu(item: string, label: string, name: string) {
  await page.getByRole("menuitem", { name: item }).click();
  await enterText(label, name);
}

test("styles and variables are made from a layer, and boards follow them by their mode", async () => {
  const title = text("title", { color: "#ff0000", "font-size": "48px" });
  const files = await designWindow.openDesign(
    [
      { id: "home", tree: { children: [title] } },
      {
        id: "night",
        mode: "dark",
        tree: { children: [text("title", { color: "var(--color-brand)", "font-size": "48px" })] },
      },
    ],
    { tokens: '/* mine */\n:root {\n  --cta: "Sign up";\n}\n' },
  );
  const typography = panelSection(page, "Typography");
  await selectLayer("title");
  await typography.click("Color styles");
  await expectAccessible(page);
  await createFromMenu("Create color style", "Style name", "Brand");
  await typography.click("No text style");
  await createFromMenu("Create text style", "Style name", "Heading");
  // The focus returns to the panel when the form closes. Shortcuts still reach the canvas, because the form was opened
  // with the mouse.
  await page.keyboard.press("h");
  await page.getByRole("button", { name: "Hand (H)", pressed: true }).waitFor();
  await page.keyboard.press("v");
  await panelSection(page, "Appearance").fillField("Radius", "12");
  await panelSection(page, "Appearance").click("Bind a variable");
  await createFromMenu("Create variable", "Variable name", "Space MD");
  await panelSection(page, "Variables").choose("Text variable", "cta");
  await expect
    .poll(() => savedLayer(files, "title"))
    .toMatchObject({
      text: "Sign up",
      style: {
        color: "var(--color-brand)",
        "font-size": "var(--text-heading-font-size)",
        "border-radius": "var(--space-md)",
      },
    });

  await layersPanel().getByRole("tab", { name: "Theme" }).click();
  await layersPanel().getByRole("button", { name: "Add token" }).click();
  await layersPanel().getByLabel("Token name").fill("space-md");
  await layersPanel().getByRole("button", { name: "Replace existing" }).waitFor();
  await page.keyboard.press("Escape");
  // The name of a new style can be typed at once. Backspace must not delete the selected layer instead.
  await layersPanel().getByRole("button", { name: "Add text style" }).click();
  await page.keyboard.type("Quotes");
  await page.keyboard.press("Backspace");
  await page.keyboard.press("Enter");
  await layersPanel().getByRole("button", { name: "Edit Quote", exact: true }).waitFor();
  await layersPanel().getByRole("button", { name: "Edit Heading" }).click();
  await layersPanel().getByLabel("Size").fill("60");
  await layersPanel().getByRole("button", { name: "Add mode" }).click();
  await enterText("Mode name", "Dark");
  await enterText("Brand value", "#0000ff");
  await page.getByRole("textbox", { name: "Color style name", exact: true }).fill("Primary");
  await page.keyboard.press("Tab");
  await expect.poll(() => page.evaluate(() => document.activeElement?.ariaLabel)).toBe("Primary value");
  await expectCss("title", "home", "font-size").toBe("60px");
  await expectCss("title", "home", "color").toBe("rgb(255, 0, 0)");
  await expectCss("title", "night", "color").toBe("rgb(0, 0, 255)");
  await expectAccessible(page);

  await layersPanel().getByRole("button", { name: "Delete Primary" }).click();
  await expect.poll(() => savedLayer(files, "title")?.style.color).toBe("#ff0000");
  expect(readFileSync(files.path("tokens.css"), "utf8")).toMatch(/^\/\* mine \*\/\n/);
});

test("each of several selected texts changes or leaves its text style as a whole", async () => {
  const tokens = `:root {
    --text-heading-font-size: 40px; --text-heading-line-height: 1.2; --text-body-font-size: 16px;
  }`;
  const size = { "font-size": "var(--text-heading-font-size)" };
  const title = text("title", { ...size, "line-height": "var(--text-heading-line-height)" });
  const label = text("label", { ...size, "line-height": "20px" });
  const files = await designWindow.openDesign([{ id: "home", tree: { children: [title, label] } }], { tokens });
  await selectLayer("title");
  await layer(page, "label").click({ modifiers: ["Shift"] });
  const styles = () => ["title", "label"].map((id) => savedLayer(files, id)?.style);
  const body = { "font-size": "var(--text-body-font-size)" };
  await panelSection(page, "Typography").choose("Heading", "Body");
  await expect.poll(styles).toEqual([body, { ...body, "line-height": "20px" }]);

  await page.keyboard.press("ControlOrMeta+z");
  await panelSection(page, "Typography").click("Heading");
  await page.getByRole("menuitem", { name: "Detach style" }).click();
  await expect.poll(styles).toEqual([
    { "font-size": "40px", "line-height": "1.2" },
    { "font-size": "40px", "line-height": "20px" },
  ]);
});

test("a text does not follow a text style that was picked for one of its words", async () => {
  const tokens = ":root { --text-price-font-size: 40px; --text-price-line-height: 2; }";
  const files = await designWindow.openDesign([{ id: "home", tree: { children: [text("title")] } }], { tokens });
  await selectLayer("title");
  await page.keyboard.press("Enter");
  await page.keyboard.press("End");
  await page.keyboard.press("Shift+ArrowLeft");
  await panelSection(page, "Typography · selected words").choose("No text style", "Price");
  await page.keyboard.press("Escape");
  await expect
    .poll(() => savedLayer(files, "title")?.spans?.at(-1)?.style)
    .toEqual({ "font-size": "var(--text-price-font-size)" });
  await panelSection(page, "Typography").control("No text style").waitFor();
});

test("the browser agrees on the tokens of a stylesheet that was written elsewhere", async () => {
  const tokens = ["colors", "sizes"]
    .map((name) => readFileSync(`node_modules/open-props/${name}.min.css`, "utf8"))
    .join("\n");
  await designWindow.openDesign([{ id: "home", tree: { children: [text("title")] } }], { tokens });
  const read = [...rootTokens(tokens)];
  const computed = await layer(page, "title").evaluate(
    (element, names) => names.map((name) => [name, getComputedStyle(element).getPropertyValue(name)]),
    read.map(([name]) => name),
  );
  // On a board, viewport units refer to one of its screens.
  const toPixels = unitsToPixels({ width: 800, height: 600 });
  expect(computed).toEqual(read.map(([name, value]) => [name, toPixels(value)]));
});

test("an instance follows its main and keeps its own text and colour through a change of variant", async () => {
  const button = frame("button", { ...placed(300, 300, 200, 80), padding: "24px" }, [text("label"), text("hint")]);
  const files = await designWindow.openDesign([{ id: "home", tree: { children: [button] } }]);
  const component = panelSection(page, "Component");
  await selectFrame("button");
  await component.click("◆ Create component");
  await component.click("Variant");
  await component.click("Text");
  await component.choose("Layer", "label");
  await component.click("Toggle");
  await component.choose("Layer", "hint");
  await expectAccessible(page);
  const clickInsert = () => layersPanel().getByRole("button", { name: "Insert" }).click();
  await expectHint(page, "button can't go inside itself", clickInsert);

  await page.keyboard.press("Escape");
  await clickInsert();
  await selectLayer("button-copy-label");
  await panelSection(page, "Typography").field("Text").fill("Buy");
  await panelSection(page, "Typography").fillField("Color", "#ff0000");
  await page.getByRole("button", { name: "Reset color" }).waitFor();
  await expectAccessible(page);
  await page.getByRole("button", { name: "◇ In button" }).click();
  await component.choose("Variant", "Variant 2");
  await component.click("hint", "switch");
  await expect
    .poll(() => savedLayer(files, "button-copy")?.children)
    .toMatchObject([{ id: "button-copy-label-2", text: "Buy", style: { color: "#ff0000" } }, { hidden: true }]);
  await expectAccessible(page);

  await component.click("Push to main");
  await expectCss("label-2", "home", "color").toBe("rgb(255, 0, 0)");
  await component.click("Go to main");
  await page.keyboard.press("Delete");
  await selectFrame("button-copy");
  await page.getByText("Its main component is gone; it keeps its last copy.").waitFor();
  await page.keyboard.press("ControlOrMeta+z");
  await page.getByText("1 instance follow every change you make here.").waitFor();
});

test("a property named __proto__ keeps its value on the way from the file to the page", async () => {
  const properties = [{ name: "__proto__", type: "text" as const, layer: "label" }];
  const button = { ...frame("button", {}, [text("label")]), component: true, properties };
  const buy = { id: "buy", instanceOf: "home/button", props: { ["__proto__"]: "Pay" } };
  await designWindow.openDesign([{ id: "home", tree: { children: [button, buy] } }]);
  await expect.poll(() => layer(page, "buy-label").textContent()).toBe("Pay");
});

test("variants and instances keep the width that a component gets from its board", async () => {
  const pins = { position: "absolute", left: "0px", right: "0px", top: "0px", height: "40px" };
  const bar = { ...frame("bar", pins), component: true };
  const row = { ...frame("row", { "margin-top": "40px", height: "40px" }), component: true };
  const card = frame("card", placed(100, 200, 300, 200));
  const files = await designWindow.openDesign([{ id: "home", tree: { children: [bar, row, card] } }]);
  await selectLayer("card");
  await layersPanel().getByRole("button", { name: "Insert" }).last().click();
  await expect.poll(() => savedLayer(files, "row-copy")?.style).toMatchObject({ width: "800px" });
  for (const id of ["row", "bar"]) {
    await selectLayer(id);
    await panelSection(page, "Component").click("Variant");
    await expect.poll(() => savedLayer(files, `${id}-default`)?.style).toMatchObject({ width: "800px" });
  }
});
