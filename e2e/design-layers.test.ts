import { existsSync } from "node:fs";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { boxContains } from "../src/design/model/geometry";
import { expectAccessible } from "./accessibility";
import { type DesignWindow, startDesignWindow } from "./design";
import { boxOf, clickBoard, frame, layer, placed, pointOnBoard } from "./design-canvas";
import { savedLayer } from "./design-panel";

let window: DesignWindow;
let page: Page;

beforeAll(async () => {
  window = await startDesignWindow();
  page = window.page;
});
afterAll(() => window?.stop());

const row = (name: string) => page.getByRole("treeitem", { name, exact: true });

test("the tree reveals, finds, renames, hides and locks layers", async () => {
  const fillers = Array.from({ length: 200 }, (_, index) => frame(`filler-${index}`, {}));
  const words = { id: "words", type: "text" as const, name: "Caption", text: "Free delivery", style: {} };
  const deep = frame("outer", placed(100, 100, 300, 200), [frame("inner", placed(20, 20, 100, 100)), words]);
  const files = await window.openDesign([
    { id: "home", tree: { children: [...fillers, deep] } },
    { id: "far", x: 3000, tree: { children: [frame("target", placed(0, 0, 100, 100))] } },
  ]);
  await row("home").getByRole("button", { name: "Collapse" }).click();
  await row("target").waitFor();
  // At a low zoom, a board is a picture until the pointer is over it.
  const inner = await pointOnBoard(page, 170, 170);
  await page.mouse.move(inner.x, inner.y);
  await layer(page, "inner").waitFor({ state: "attached" });
  await clickBoard(page, 170, 170);
  await expect.poll(async () => boxContains(await boxOf(page.getByRole("tree")), await boxOf(row("inner")))).toBe(true);
  expect(await row("inner").getAttribute("aria-level")).toBe("3");
  expect(await page.getByRole("treeitem").count()).toBeLessThan(80);

  await row("inner").dblclick();
  await page.keyboard.press("Delete");
  await page.keyboard.type("Badge");
  await page.keyboard.press("Enter");
  await row("Badge").getByRole("button", { name: "Lock" }).click();
  await row("Badge").getByRole("button", { name: "Hide" }).click();
  await expect.poll(() => savedLayer(files, "inner")).toMatchObject({ name: "Badge", locked: true, hidden: true });
  await page.keyboard.press("ArrowDown");
  await expect.poll(() => row("Caption").getAttribute("aria-selected")).toBe("true");
  await page.keyboard.press("Enter");
  await page.keyboard.press("ControlOrMeta+End");
  await page.keyboard.type(" today");
  await page.keyboard.press("Enter");
  await expect.poll(() => savedLayer(files, "words")).toMatchObject({ name: "Caption", text: "Free delivery today" });
  await expectAccessible(page);

  await page.keyboard.press("Control+0");
  await row("target").click();
  const canvas = page.getByLabel("Design canvas");
  await expect.poll(async () => boxContains(await boxOf(canvas), await boxOf(layer(page, "target")))).toBe(true);
  await page.keyboard.press("ArrowRight");
  await expect.poll(() => files.readBoard("far").children?.[0]?.style.left).toBe("1px");

  await page.getByRole("button", { name: "Find a layer" }).click();
  await page.keyboard.type("DELIVERY");
  await expect.poll(() => page.getByRole("treeitem").allTextContents()).toEqual(["home", "far"]);
  await row("home").getByRole("button", { name: "Expand" }).click();
  await expect.poll(() => page.getByRole("treeitem").allTextContents()).toEqual(["home", "outer", "Caption", "far"]);
  await page.getByRole("textbox", { name: "Find a layer" }).press("Escape");
  await page.keyboard.press("ArrowRight"); // The layer is still selected.
  await expect.poll(() => files.readBoard("far").children?.[0]?.style.left).toBe("2px");
});

test("pages are added, renamed, reordered and deleted, and undo brings one back with its files", async () => {
  const files = await window.openDesign([
    { id: "home", tree: {} },
    { id: "cart", tree: {} },
  ]);
  const pages = () =>
    files.readManifest().pages.map(({ name, artboards }) => `${name}: ${artboards.map(({ id }) => id)}`);
  const pageRow = (name: string) => page.getByRole("button", { name, exact: true });
  await page.getByRole("button", { name: "Add page" }).click();
  await page.getByText("No artboards on this page.").waitFor();
  await pageRow("Page 2").dblclick();
  await page.keyboard.type("Checkout");
  await page.keyboard.press("Enter");
  await pageRow("Page 1").click();
  await row("cart").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Move to Checkout" }).click();
  await pageRow("Checkout").dragTo(pageRow("Page 1"), { targetPosition: { x: 60, y: 4 } });
  await expect.poll(pages).toEqual(["Checkout: cart", "Page 1: home"]);

  await pageRow("Checkout").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Delete page" }).click();
  await expect.poll(() => existsSync(files.path("artboards/cart.json"))).toBe(false);
  await page.keyboard.press("Control+z");
  await expect.poll(pages).toEqual(["Checkout: cart", "Page 1: home"]);
  expect(existsSync(files.path("artboards/cart.json"))).toBe(true);
});

test("the menu of an artboard's row deletes it, also after its selected layer has been deleted", async () => {
  const files = await window.openDesign([{ id: "home", tree: { children: [frame("badge", placed(0, 0, 100, 100))] } }]);
  await row("badge").click();
  await page.keyboard.press("Delete");
  await row("badge").waitFor({ state: "detached" });
  await row("home").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Delete artboard" }).click();
  await expect.poll(() => existsSync(files.path("artboards/home.json"))).toBe(false);
});

test("the Menu key opens the menu of the selected layer, from the canvas and from the tree", async () => {
  const children = [
    frame("badge", placed(0, 0, 40, 40)),
    frame("tag", placed(50, 0, 40, 40)),
    frame("photo", placed(0, 50, 800, 600)),
  ];
  await window.openDesign([{ id: "home", tree: { children } }]);
  const deleteWithMenuKey = async (name: string) => {
    await page.keyboard.press("Shift+F10");
    await page.getByRole("menuitem", { name: "Delete", exact: true }).click();
    await row(name).waitFor({ state: "detached" });
  };
  await row("badge").click(); // moves the focus to the canvas, whose middle shows the photo
  await deleteWithMenuKey("badge");
  await page.getByRole("tree", { name: "Layers" }).focus();
  await page.keyboard.press("Home");
  await page.keyboard.press("ArrowDown");
  await deleteWithMenuKey("tag");
  await row("photo").waitFor();
});

test("in a low window, components and pages leave room for the layers", async () => {
  const components = [1, 2, 3, 4, 5, 6, 7].map((number) => ({ ...frame(`part-${number}`, {}), component: true }));
  await window.openDesign([{ id: "home", tree: { children: components } }]);
  const [width = 0, height = 0] = await page.evaluate(() => [innerWidth, innerHeight]);
  for (const low of [500, 340]) {
    await page.setViewportSize({ width, height: low });
    await expect.poll(async () => (await page.getByRole("tree").boundingBox())?.height).toBeGreaterThan(100);
    await row("part-1").click();
  }
  await page.setViewportSize({ width, height });
});
