import { readFileSync, renameSync, rmSync, symlinkSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { PNG } from "pngjs";
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { allArtboards, serializeManifest } from "../shared/design/manifest";
import { type BoardFixture, type DesignFiles, type DesignWindow, startDesignWindow } from "./design";
import { centerOn, drag, frame, layer, placed } from "./design-canvas";

const heading = (text: string) => ({ id: "root", children: [{ id: "heading", text }] });
const BOARDS: BoardFixture[] = [
  { id: "home", name: "Home", tree: { children: [frame("card", placed(100, 100, 200, 120))] } },
  { id: "about", name: "About", tree: heading("About us") },
];

const savedLeft = (files: DesignFiles) => files.readBoard("home").children?.[0]?.style.left;

async function nudgeCard(page: Page): Promise<void> {
  await layer(page, "card").click();
  await page.keyboard.press("ArrowRight");
}

describe("while the window is open", () => {
  let designWindow: DesignWindow;
  let page: Page;
  beforeAll(async () => {
    designWindow = await startDesignWindow();
    page = designWindow.page;
  });
  afterAll(() => designWindow?.stop());

  test("an edit on disk shows and can be undone; a broken board is left alone while the others go on", async () => {
    const files = await designWindow.openDesign(BOARDS);
    files.writeBoard("about", heading("Written by hand"));
    await page.getByText("Written by hand").waitFor();
    await page.keyboard.press("ControlOrMeta+z");
    await expect.poll(() => files.readBoard("about").children?.[0]?.text).toBe("About us");

    const saved = readFileSync(files.path("artboards/about.json"), "utf8");
    files.write("artboards/about.json", "{ half-written");
    await page.getByText("The artboard file is not valid JSON").waitFor();
    await nudgeCard(page);
    await expect.poll(() => savedLeft(files)).toBe("101px");
    expect(readFileSync(files.path("artboards/about.json"), "utf8")).toBe("{ half-written");
    files.write("artboards/about.json", saved);
    await layer(page, "heading").waitFor();
  });

  test("pictures that are saved after their board, or replaced, show as soon as they are there", async () => {
    const fill = { ...placed(0, 150, 80, 60), background: "url(assets/late.png)" };
    const image = {
      id: "image",
      type: "image",
      src: "assets/Späte Fotos (1).png",
      style: placed(0, 0, 80, 60),
    } as const;
    const savePictures = (picture: PNG) => {
      for (const name of ["late", "Späte Fotos (1)"]) files.write(`assets/${name}.png`, PNG.sync.write(picture));
    };
    const files = await designWindow.openDesign([{ id: "home", tree: { children: [image, frame("fill", fill)] } }]);
    await layer(page, "image").waitFor();
    expect(await layer(page, "image").getAttribute("src")).toBeNull();
    savePictures(new PNG({ width: 8, height: 6 }));
    await page.locator('[data-node="image"][src^="data:image/png"]').waitFor();
    const background = () => layer(page, "fill").evaluate((element) => getComputedStyle(element).backgroundImage);
    await expect.poll(background).toMatch(/^url\("blob:/);

    const before = [await layer(page, "image").getAttribute("src"), await background()];
    savePictures(new PNG({ width: 80, height: 60 }));
    await expect.poll(() => layer(page, "image").getAttribute("src")).not.toBe(before[0]);
    await expect.poll(background).not.toBe(before[1]);
  });

  test("a zoomed-out board, which is shown as one picture, is rendered again when one of its images changes", async () => {
    const photo = { id: "photo", type: "image", src: "assets/Foto (1).png", style: placed(0, 0, 700, 500) } as const;
    const files = await designWindow.openDesign([
      { id: "home", tree: { children: [photo] } },
      { id: "far", x: 9000, tree: heading("Far away") },
    ]);
    await page.mouse.move(0, 0); // A board under the pointer shows its layers.
    const picture = page.locator('[data-design-artboard="home"] > img');
    let shown = "";
    for (const shade of [255, 0]) {
      const image = new PNG({ width: 8, height: 6 });
      image.data.fill(shade);
      files.write("assets/Foto (1).png", PNG.sync.write(image));
      await picture.and(page.locator(`:not([src="${shown}"])`)).waitFor();
      shown = (await picture.getAttribute("src")) ?? "";
    }
  });

  test("a board that another program adds during the drag of a board stays", async () => {
    const files = await designWindow.openDesign(BOARDS);
    const label = page.getByLabel("Design canvas").getByText("Home", { exact: true });
    const from = await centerOn(label);
    const addBoard = async () => {
      const [first] = files.readManifest().pages;
      const artboards = [...(first?.artboards ?? []), { id: "added", x: 900, y: 650, width: 400, height: 100 }];
      files.writeBoard("added", heading("Added"));
      files.write("next.tmp", serializeManifest({ pages: [{ ...first, artboards }] }));
      renameSync(files.path("next.tmp"), files.path("design.json"));
      await page.mouse.move(from.x, from.y + 120, { steps: 10 });
    };
    await drag(
      page,
      from,
      { x: 0, y: 40 },
      {
        async beforeRelease() {
          await expect.poll(() => allArtboards(files.readManifest())[0]?.y).toBeGreaterThan(0);
          await page.getByText("Saved", { exact: true }).waitFor({ state: "attached" });
          await addBoard();
        },
      },
    );
    await layer(page, "heading", "added").waitFor();
    await page.getByText("Saved", { exact: true }).waitFor({ state: "attached" });
    const shownY = Number(await page.getByLabel("Y", { exact: true }).inputValue());
    await expect
      .poll(() => allArtboards(files.readManifest()))
      .toMatchObject([{ id: "home", y: shownY }, { id: "about" }, { id: "added" }]);
    expect(shownY).toBeGreaterThan(100);
  });

  test("a save that fails says why, loses nothing, and succeeds once the cause is gone", async () => {
    const files = await designWindow.openDesign(BOARDS);
    const asksBeforeClosing = () =>
      page.evaluate(() => !dispatchEvent(new Event("beforeunload", { cancelable: true })));
    const elsewhere = join(designWindow.desktop.home, "elsewhere");
    renameSync(files.path("artboards"), elsewhere);
    symlinkSync(elsewhere, files.path("artboards"));
    await nudgeCard(page);
    await page.getByText("Not saved").waitFor();
    await page.getByText("Couldn't save: design/artboards is a link to another folder").waitFor();
    expect(savedLeft(files)).toBe("100px");
    expect(await asksBeforeClosing()).toBe(true);
    rmSync(files.path("artboards"));
    renameSync(elsewhere, files.path("artboards"));
    await expect.poll(() => savedLeft(files)).toBe("101px");
    await page.getByText("Not saved").waitFor({ state: "detached" });
    expect(await asksBeforeClosing()).toBe(false);

    renameSync(files.folder, elsewhere);
    await page.keyboard.press("ArrowRight");
    await page.getByText("Couldn't save: That design folder no longer exists").waitFor();
    renameSync(elsewhere, files.folder);
    await expect.poll(() => savedLeft(files)).toBe("102px");
    await page.getByRole("alert").waitFor({ state: "detached" });
  });
});

describe("when the app ends", () => {
  async function openInNewWindow() {
    const designWindow = await startDesignWindow();
    onTestFinished(designWindow.stop);
    return { ...designWindow, files: await designWindow.openDesign(BOARDS) };
  }

  test.each(["closing the window", "quitting"])("%s saves the last edits, also one still being typed", async (how) => {
    const { app, page, files } = await openInNewWindow();
    await layer(page, "card").click();
    await page.getByLabel("Name", { exact: true }).fill("Last words");
    if (how === "quitting") app.quit();
    else await page.close({ runBeforeUnload: true });
    await app.ended;
    expect(files.readBoard("home").children?.[0]?.name).toBe("Last words");
  });

  test("a kill in the middle of a drag leaves every file valid", async () => {
    const { app, page, files } = await openInNewWindow();
    const from = await centerOn(layer(page, "card"));
    await page.mouse.move(from.x, from.y);
    await page.mouse.down();
    // The window is killed during the move.
    const moving = page.mouse.move(from.x + 150, from.y + 150, { steps: 600 }).catch(() => {});
    await expect.poll(() => savedLeft(files)).not.toBe("100px");
    app.killShell();
    await Promise.all([moving, app.ended]);
    const boards = allArtboards(files.readManifest()).map(({ id }) => files.readBoard(id));
    expect(boards).toMatchObject([{ children: [{ id: "card" }] }, { children: [{ id: "heading" }] }]);
  });
});
