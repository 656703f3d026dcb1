import { existsSync, readdirSync, readFileSync, renameSync, symlinkSync } from "node:fs";
import type { Page } from "playwright-core";
import { PNG } from "pngjs";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type DesignFiles, type DesignWindow, startDesignWindow } from "./design";
import { boxOf, frame, layer, placed } from "./design-canvas";

let window: DesignWindow;
let page: Page;

beforeAll(async () => {
  window = await startDesignWindow();
  page = window.page;
});
afterAll(() => window?.stop());

const boardNames = (files: DesignFiles) => files.readManifest().pages[0]?.artboards.map(({ name }) => name);
const versionCount = (files: DesignFiles) => readdirSync(files.path(".history")).length;
const openHistory = () => page.getByRole("button", { name: "Version history", exact: true }).click();
const panel = () => page.getByRole("region", { name: "Version history" });
const notice = (text: string) => page.getByRole("status").getByText(text);

async function saveVersion(name: string): Promise<void> {
  await panel().getByRole("button", { name: "Save a version…" }).click();
  await panel().getByLabel("Version name").fill(name);
  await panel().getByRole("button", { name: "Save", exact: true }).click();
}

test("a deleted board comes back with its version, and one undo removes it again", async () => {
  const heading = (text: string) => ({ children: [{ id: "heading", text }] });
  const files = await window.openDesign(
    [
      { id: "home", name: "Home", tree: heading("Welcome") },
      { id: "about", name: "About", tree: { ...heading("About us"), style: { color: "var(--ink)" } } },
    ],
    { tokens: ":root { --ink: #ff0000; }" },
  );
  await openHistory();
  await panel().getByText("First version").waitFor();
  await saveVersion("Two boards");
  await notice("Saved version “Two boards”").waitFor();
  await expectAccessible(page);
  await page.keyboard.press("Escape");

  await page.getByRole("treeitem", { name: "About" }).click();
  await page.keyboard.press("Delete");
  await expect.poll(() => boardNames(files)).toEqual(["Home"]);
  await page.getByRole("treeitem", { name: "Home" }).click();
  await page.getByLabel("Properties").getByLabel("X", { exact: true }).fill("9000");
  await page.keyboard.press("Enter");
  await page.keyboard.press("Shift+Digit1");
  files.write("tokens.css", ":root { --ink: #0000ff; }");
  await openHistory();
  await panel().getByRole("button", { name: "Two boards" }).click();
  await panel().getByText("About us").waitFor();
  const colorOf = (text: string) =>
    panel()
      .getByText(text)
      .evaluate((element) => getComputedStyle(element).color);
  await page.emulateMedia({ forcedColors: "active" }); // contrast themes must not recolour designs
  await expect.poll(() => colorOf("About us")).toBe("rgb(255, 0, 0)");
  await page.emulateMedia({ forcedColors: null });
  await expectAccessible(page);

  await panel().getByRole("button", { name: "Restore this version" }).click();
  await notice("Restored Two boards").waitFor();
  await expect.poll(() => boardNames(files)).toEqual(["Home", "About"]);
  expect(files.readBoard("about").children?.[0]?.text).toBe("About us");
  const label = page.locator("[data-board-label=home]");
  await expect
    .poll(async () => (await boxOf(label)).x, { message: "the restored boards are in view" })
    .toBeGreaterThan(0);
  await page.keyboard.press("Control+z");
  await expect.poll(() => boardNames(files)).toEqual(["Home"]);

  await openHistory();
  await panel().getByRole("button", { name: "Before restoring Two boards" }).getByText("Removed About").waitFor();
  await panel()
    .getByRole("button", { name: /^Two boards/ })
    .click();
  await panel().getByRole("button", { name: "Look closer at About" }).click();
  await panel().getByRole("button", { name: "Copy board into the design" }).click();
  await expect.poll(() => boardNames(files)).toEqual(["Home", "About (earlier)"]);
});

test("an idle design gains no versions, and none claims edits that cannot be saved", async () => {
  const files = await window.openDesign([
    { id: "home", tree: frame("root", {}, [frame("card", placed(9, 9, 99, 99))]) },
  ]);
  await expect.poll(() => versionCount(files)).toBe(1);
  await window.openFolder(files.folder);
  await openHistory();
  await panel().getByText("First version").waitFor();
  expect(versionCount(files)).toBe(1);
  await saveVersion("Saved");
  await notice("Saved version").waitFor();

  await page.keyboard.press("Escape");
  const elsewhere = `${files.folder}-elsewhere`;
  renameSync(files.path("artboards"), elsewhere);
  symlinkSync(elsewhere, files.path("artboards"));
  await layer(page, "card").click();
  await page.keyboard.press("ArrowRight");
  await page.getByText("Not saved").waitFor();
  await openHistory();
  await saveVersion("Not on disk");
  await panel().getByText("is a link to another folder").waitFor();
  await panel()
    .getByRole("button", { name: /^Saved/ })
    .click();
  await panel().getByRole("button", { name: "Restore this version" }).click();
  await page.getByText("Couldn't restore: design/artboards is a link to another folder").waitFor();
  expect(versionCount(files)).toBe(2);
});

test("a kill during a save and a quit during a capture leave nothing half-written", async () => {
  const own = await startDesignWindow();
  onTestFinished(own.stop);
  const text = "Many words. ".repeat(1_000);
  const boards = Array.from({ length: 30 }, (_, index) => ({ id: `board-${index}`, tree: { children: [{ text }] } }));
  const files = await own.openDesign(boards);
  const history = files.path(".history"); // The first save creates this folder.
  const unfinishedFiles = () =>
    existsSync(history) ? readdirSync(history).filter((name) => name.endsWith(".tmp")) : [];
  await own.page.evaluate((folder) => {
    const save = () => globalThis.vyr?.design?.saveVersion?.(folder, { kind: "named", name: "Again" });
    const saveUntilKilled = () => void save()?.then(saveUntilKilled, () => {});
    for (let count = 0; count < 3; count++) saveUntilKilled();
  }, files.folder);
  while (unfinishedFiles().length === 0) await new Promise(setImmediate);
  own.app.killShell();
  await own.app.ended;

  const restarted = await own.desktop.start();
  const restartedPage = await restarted.page();
  await restartedPage.locator("[data-design-artboard]").first().waitFor();
  const boardCounts = await restartedPage.evaluate(async (folder) => {
    const design = globalThis.vyr?.design;
    await design?.saveVersion?.(folder, { kind: "named", name: "After the kill" });
    const versions = (await design?.versions?.(folder)) ?? [];
    const contents = await Promise.all(versions.map(({ id }) => design?.readVersion?.(folder, id)));
    return contents.map((content) => Object.values(content?.artboards ?? {}).filter(Boolean).length);
  }, files.folder);
  expect(new Set(boardCounts)).toEqual(new Set([30]));
  await expect.poll(unfinishedFiles).toEqual([]); // The editor may be saving a version by itself.

  const previews = `${files.folder}/.orvane/canvas/design/previews`;
  const pictures = () => readdirSync(previews).filter((name) => name.endsWith(".png"));
  await expect.poll(() => pictures().length).toBeGreaterThan(0);
  restarted.quit(); // The other boards are still being captured or queued.
  await restarted.ended;
  for (const name of pictures()) expect(PNG.sync.read(readFileSync(`${previews}/${name}`)).width).toBe(800);
  expect(readdirSync(previews).filter((name) => name.endsWith(".tmp"))).toEqual([]);
});
