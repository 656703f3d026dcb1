import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { allArtboards, serializeManifest } from "../shared/design/manifest";
import { vectorBetween } from "../src/design/model/geometry";
import { expectAccessible } from "./accessibility";
import { type DesignWindow, startDesignWindow } from "./design";
import { centerOn, clickBoard, drag, frame, placed, pointOnBoard } from "./design-canvas";
import { savedLayer } from "./design-panel";

let window: DesignWindow;
let page: Page;

beforeAll(async () => {
  window = await startDesignWindow();
  page = window.page;
});
afterAll(() => window?.stop());

const button = frame("button", placed(40, 100, 200, 60));
const stage = () => page.locator('[data-present-stage="current"]');
const shownBoards = () =>
  page
    .locator("[data-present-stage] [data-design-artboard]")
    .evaluateAll((boards) => boards.map((board) => board.getAttribute("data-design-artboard")));

test("a link is dragged onto a board and followed in Present", async () => {
  const backButton = { ...button, link: { to: "back", transition: "slide" } };
  const files = await window.openDesign([
    { id: "home", width: 390, height: 844, tree: { children: [button] } },
    { id: "cart", x: 600, width: 1440, height: 2000, tree: { children: [backButton] } },
  ]);
  await page.getByRole("button", { name: "Prototype view" }).click();
  await clickBoard(page, 100, 130);
  const handle = await centerOn(page.getByLabel("Link to a board: drag onto it"));
  await drag(page, handle, vectorBetween(handle, await pointOnBoard(page, 500, 500, "cart")));
  await expect.poll(() => savedLayer(files, "button")?.link).toEqual({ to: "cart", transition: "slide" });
  await page.locator('[data-link="cart"]').waitFor();
  await expectAccessible(page);

  await page.keyboard.press("Control+Alt+Enter");
  await stage().locator('[data-device="phone"]').waitFor();
  await expectAccessible(page);
  const flashed = page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        new MutationObserver(
          () => document.querySelector("[data-hint]") && resolve(document.querySelectorAll("[data-hint]").length),
        ).observe(document.body, { childList: true, subtree: true });
      }),
  );
  await stage().click();
  expect(await flashed).toBe(1);
  await stage().locator('[data-node="button"]').click();
  await expect.poll(shownBoards).toEqual(["cart"]);
  await stage().locator('[data-device="browser"]').waitFor();
  files.writeBoard("cart", frame("root", {}, [backButton, { id: "news", type: "text", text: "Edited on disk" }]));
  await stage().getByText("Edited on disk").waitFor();

  await page.keyboard.press("Backspace");
  await page.keyboard.press("Backspace");
  await expect.poll(shownBoards).toEqual(["home"]);
  for (let turn = 0; turn < 20; turn++) await page.keyboard.press(turn % 2 === 0 ? "ArrowRight" : "ArrowLeft");
  await expect.poll(shownBoards).toEqual(["home"]);
  await page.keyboard.press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });

  const manifest = files.readManifest();
  const pages = allArtboards(manifest).map((board) => ({
    id: board.id,
    name: `Page of ${board.id}`,
    artboards: [board],
  }));
  files.write("design.json", serializeManifest({ ...manifest, pages }));
  await page.getByText("On another page", { exact: true }).waitFor({ state: "attached" });
  await page.getByText("The board is on Page of cart.").waitFor();
  files.write("design.json", serializeManifest(manifest));

  await page.getByRole("treeitem", { name: "cart" }).click();
  await page.keyboard.press("Delete");
  await page.getByText("Board gone").waitFor({ state: "attached" });
  expect(savedLayer(files, "button")).toBeDefined();
});

test("in Present, the arrow keys still change the board after the user has scrolled it by keyboard", async () => {
  const long = { width: 1440, height: 3000, tree: {} };
  await window.openDesign(["one", "two", "three"].map((id) => ({ id, ...long })));
  await page.keyboard.press("Control+Alt+Enter");
  await stage().locator("[data-device]").waitFor();
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("PageDown");
  await expect
    .poll(() =>
      stage()
        .locator("[tabindex]")
        .evaluate((board) => board.scrollTop),
    )
    .toBeGreaterThan(0);
  for (const next of ["two", "three"]) {
    await page.keyboard.press("ArrowRight");
    await expect.poll(shownBoards).toEqual([next]);
  }
});
