import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { DesignNodeInput } from "../shared/design/types";
import { expectAccessible } from "./accessibility";
import { type DesignWindow, startDesignWindow } from "./design";
import { centerOn, drag, frame, layer, placed } from "./design-canvas";
import { panelSection, savedLayer } from "./design-panel";

let designWindow: DesignWindow;
let page: Page;
beforeAll(async () => {
  designWindow = await startDesignWindow();
  page = designWindow.page;
});
afterAll(() => designWindow?.stop());

const CARDS = [frame("first", placed(50, 50, 200, 120)), frame("second", placed(400, 50, 200, 120))];
const openCards = () => designWindow.openDesign([{ id: "home", name: "Home", tree: { children: CARDS } }]);
const field = (label: string) => page.getByLabel("Properties").getByLabel(label, { exact: true });

test("the canvas colour is picked, typed and dragged, each as one undo step", async () => {
  const files = await openCards();
  const savedBackground = () => files.readManifest().pages[0]?.background;
  await page.getByRole("button", { name: "Canvas: Default" }).click();
  await page.getByRole("button", { name: "Paper" }).click();
  await expect.poll(savedBackground).toBe("#f3efe6");
  await expectAccessible(page);

  await page.getByLabel("Hex").clear();
  await page.getByLabel("Hex").pressSequentially("#3a7bd5");
  await expect.poll(savedBackground).toBe("#3a7bd5");
  const square = page.getByRole("slider", { name: "Saturation and brightness" });
  await drag(page, await centerOn(square), { x: -200, y: -100 });
  await expect.poll(savedBackground).toBe("#ffffff");
  expect(await page.getByRole("slider", { name: "Hue" }).getAttribute("aria-valuenow")).toBe("215");

  await page.keyboard.press("Escape");
  for (const color of ["#3a7bd5", "#f3efe6", undefined]) {
    await page.keyboard.press("ControlOrMeta+z");
    await expect.poll(savedBackground).toBe(color);
  }
  await page.getByRole("button", { name: "Show in folder" }).click();
  await expect.poll(designWindow.desktop.openedAddresses).toContain(files.path("design.json"));
});

test("a typed value goes to what it was typed for, and a discarded or invalid one changes nothing", async () => {
  const files = await openCards();
  await layer(page, "first").click();
  await field("Name").fill("Hero");
  await layer(page, "second").click();
  await field("Name").fill("Discarded");
  await page.keyboard.press("Escape");
  expect(await field("Name").inputValue()).toBe("second");
  await expect.poll(() => files.readBoard("home").children?.map(({ name }) => name)).toEqual(["Hero", "second"]);

  await page.keyboard.press("Escape");
  await page.getByRole("radio", { name: "Phone" }).click();
  await field("W").fill("0");
  await field("H").fill("612.6");
  await page.keyboard.press("Enter");
  expect(await field("W").inputValue()).toBe("390");
  await expect.poll(() => files.readManifest().pages[0]?.artboards[0]).toMatchObject({ width: 390, height: 613 });
  await expectAccessible(page);
});

test("the arrow keys move the layer after a click in the panel, and belong to a control with the keyboard focus", async () => {
  const title = { id: "title", type: "text" as const, name: "Title", text: "Title", style: placed(50, 50, 200, 40) };
  const files = await designWindow.openDesign([{ id: "home", name: "Home", tree: { children: [title] } }]);
  const expectStyle = (style: object) => expect.poll(() => savedLayer(files, "title")?.style).toMatchObject(style);
  await layer(page, "title").click();
  const centre = page.getByRole("radio", { name: "Align center" });
  await centre.click();
  await page.keyboard.press("ArrowRight");
  await expectStyle({ left: "51px", "text-align": "center" });
  await page.getByRole("button", { name: "No text style" }).click();
  await page.getByRole("menu").waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("menu").waitFor({ state: "detached" });
  await page.keyboard.press("ArrowRight");
  await expectStyle({ left: "52px" });
  const swatch = field("Color picker").first();
  await swatch.evaluate((input) => input.addEventListener("click", (event) => event.preventDefault())); // no dialog
  await swatch.click();
  await page.keyboard.press("ArrowRight");
  await expectStyle({ left: "53px" });
  await page.getByRole("button", { name: "Design settings" }).click();
  await page.getByRole("dialog").getByRole("heading").first().click();
  await page.keyboard.press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await page.keyboard.press("ArrowRight");
  await expectStyle({ left: "54px" });
  await field("Track").focus();
  await centre.focus();
  await page.keyboard.press("ArrowRight");
  await expectStyle({ left: "54px", "text-align": "right" });
});

test("a layer that is centred on a point shows its real position, and moves from there", async () => {
  const pin = { ...placed(240, 100, 40, 60), transform: "translate(-50%, -50%)" };
  const files = await designWindow.openDesign([{ id: "home", tree: { children: [frame("pin", pin)] } }]);
  await layer(page, "pin").click();
  const layout = panelSection(page, "Layout");
  const position = () => Promise.all(["X", "Y"].map((name) => layout.field(name).inputValue()));
  await expect.poll(position).toEqual(["220", "70"]);
  await layout.field("X").press("ArrowUp");
  await expect.poll(position).toEqual(["221", "70"]);
  await expect.poll(() => savedLayer(files, "pin")?.style).toMatchObject({ left: "221px", translate: "0 -50%" });
});

test("a text shows the typography of its frame where it has none itself, and can be aligned differently", async () => {
  const look = { "font-size": "30px", "font-weight": "700", "text-align": "center", "text-transform": "uppercase" };
  const title: DesignNodeInput = { id: "title", type: "text", text: "Two lines\nin the middle" };
  const lead: DesignNodeInput = { id: "lead", type: "text", text: "Below" };
  const plain: DesignNodeInput = { id: "plain", type: "text", text: "Beside" };
  const note: DesignNodeInput = { id: "note", type: "text", text: "One\nTwo\nThree\nFour" };
  const children = [plain, frame("hero", look, [title, lead]), frame("small", { "font-size": "12px" }, [note])];
  await designWindow.openDesign([{ id: "home", tree: { children } }]);
  await layer(page, "title").click();
  const typography = panelSection(page, "Typography");
  await typography.region.getByRole("button", { name: "Weight" }).getByText("Bold").waitFor();
  await typography.region.getByRole("radio", { name: "Align center", checked: true }).waitFor();
  await typography.field("Size").press("ArrowUp");
  await typography.click("Align left", "radio");
  await typography.region.getByRole("radio", { name: "Uppercase", checked: true }).waitFor();
  await typography.click("As typed", "radio");
  const shown = () =>
    layer(page, "title").evaluate((element) => {
      const { fontSize, textAlign, textTransform } = getComputedStyle(element);
      return { fontSize, textAlign, textTransform };
    });
  await expect.poll(shown).toEqual({ fontSize: "31px", textAlign: "left", textTransform: "none" });

  // Several texts from different frames can be aligned together.
  await layer(page, "plain").click();
  await layer(page, "lead").click({ modifiers: ["Shift"] });
  await typography.region.getByText("Mixed").waitFor();
  await typography.click("Align left", "radio");
  await typography.region.getByRole("radio", { name: "Align left", checked: true }).waitFor();
  expect(await layer(page, "lead").evaluate((element) => getComputedStyle(element).textAlign)).toBe("left");

  // A text style that is made from such a text has its size.
  await layer(page, "lead").click();
  await typography.click("No text style");
  await page.getByRole("menuitem", { name: "Create text style" }).click();
  await page.keyboard.type("Lead");
  await page.keyboard.press("Enter");
  await typography.control("Lead").waitFor();
  expect(await layer(page, "lead").evaluate((element) => getComputedStyle(element).fontSize)).toBe("30px");

  // Truncation keeps all lines that fit at the inherited size.
  await layer(page, "note").click();
  await typography.click("Truncate with …", "switch");
  expect(await typography.field("Lines").inputValue()).toBe("4");
});
