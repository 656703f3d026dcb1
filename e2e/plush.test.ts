import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Bot } from "../src/lib/records/bot";
import { type RunningApp, startApp } from "./app";
import { closeSettings, openSettings } from "./app-settings";
import { writeComputerFile } from "./computer-panel";
import { callApi, sendMessage } from "./conversation";

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

/** Analyses the static mascots of the gallery's overview. Their labels have the form "wizard on star". */
function examineSheet(page: Page) {
  return page
    .getByRole("listitem")
    .filter({ hasText: / on / })
    .locator("canvas")
    .evaluateAll((canvases) => {
      const images = new Set<string>();
      const cutOff: (string | null | undefined)[] = [];
      let furry = 0;
      for (const canvas of canvases) {
        if (!(canvas instanceof HTMLCanvasElement)) continue;
        const { width, height } = canvas;
        const pixels = canvas.getContext("2d")?.getImageData(0, 0, width, height).data ?? new Uint8ClampedArray();
        const colors = new Set<number>();
        let edgeOpacity = 0;
        for (let pixel = 0; pixel < width * height; pixel++) {
          const [x, y, at] = [pixel % width, Math.floor(pixel / width), 4 * pixel];
          if (pixels[at + 3] === 255)
            colors.add(((pixels[at] ?? 0) << 16) | ((pixels[at + 1] ?? 0) << 8) | (pixels[at + 2] ?? 0));
          if (x === 0 || y === 0 || x === width - 1 || y === height - 1)
            edgeOpacity = Math.max(edgeOpacity, pixels[at + 3] ?? 0);
        }
        if (colors.size > 1000) furry += 1; // A body without fur has far fewer colours.
        if (edgeOpacity > 8) cutOff.push(canvas.closest("li")?.textContent);
        images.add(canvas.toDataURL());
      }
      return { furry, distinct: images.size, cutOff };
    });
}

test("every accessory is drawn on every furry body, and nothing is cut off", async () => {
  const page = await app.open("/gallery?screen=plush");
  await page.setViewportSize({ width: 1400, height: 6000 }); // Only mascots near the viewport are drawn.
  await expect.poll(() => examineSheet(page), { timeout: 90_000 }).toEqual({ furry: 330, distinct: 330, cutOff: [] });
  await page.close();
});

test("choosing plush changes the mascots of all windows, which hold the tool of their work", async () => {
  const page = await app.signIn();
  const firstBot = async () => (await callApi(page, "GET", "/api/bots")).bots[0] as Bot;
  await callApi(page, "PATCH", `/api/bots/${(await firstBot()).id}`, { approvalMode: "full" });
  const face = (window: Page) => window.getByRole("complementary").locator("li [data-state]").first();
  const other = await app.open("/");
  const isPlushLoaded = () =>
    other.evaluate(() => performance.getEntriesByType("resource").some(({ name }) => name.includes("plush")));
  await face(other).waitFor();
  expect(await isPlushLoaded()).toBe(false);

  const settings = await openSettings(page, "Appearance");
  await settings.getByRole("radio", { name: "Plush" }).click();
  await closeSettings(page);
  for (const window of [page, other]) {
    await expect.poll(() => face(window).evaluate(({ localName }) => localName)).toBe("canvas");
    await expect.poll(() => window.locator("svg[data-state]").count()).toBe(0);
  }
  expect(await isPlushLoaded()).toBe(true);

  const mascotProp = () => face(page).getAttribute("data-prop");
  const own = await mascotProp();
  await sendMessage(page, "run `until [ -e seen ]; do sleep 0.1; done; npm test`");
  await expect.poll(mascotProp).toBe("flask");
  await writeComputerFile(page, await firstBot(), "seen");
  await expect.poll(mascotProp).toBe(own);
});
