import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Browser, chromium } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { findBrowser } from "../scripts/browser.mjs";
import { SNAPSHOT_DEVICES, type SnapshotDevice } from "../shared/design/website-import";
import { snapshotWebsite } from "../shell/design/website/import-website";
import { DrawingBrowser } from "../shell/host/drawing/drawing-browser";
import { appearanceOf, differences, type Site, serveFolder, showBoard } from "./website";

const folder = mkdtempSync(join(tmpdir(), "orvane-website-"));
const drawing = new DrawingBrowser({ program: findBrowser() ?? "chromium", folder: join(folder, "drawing") });
const walkerFile = "dist/website-walker/walker.js";
let browser: Browser;
let template: Site;

beforeAll(async () => {
  const args = ["--font-render-hinting=none", "--hide-scrollbars"];
  browser = await chromium.launch({ executablePath: findBrowser(), args });
  template = await serveFolder("node_modules/startbootstrap-sb-admin-2");
});
afterAll(async () => {
  template.close();
  await Promise.all([browser.close(), drawing.close()]);
  rmSync(folder, { recursive: true });
});

function importSite(url: string, device: SnapshotDevice = "zoravar") {
  return snapshotWebsite({ url, device }, { drawing, walkerFile });
}

test.each(["index.html", "tables.html", "register.html"])(
  "%s looks the same as a board, at both widths",
  async (path) => {
    await Promise.all(
      (["zoravar", "phone"] as const).map(async (device) => {
        const { width, viewport: height } = SNAPSHOT_DEVICES[device];
        const site = await browser.newPage({ viewport: { width, height } });
        await site.goto(`${template.url}/${path}`);
        const board = await importSite(`${template.url}/${path}`, device);
        expect(board).toMatchObject({ width, truncated: false, cut: false });
        const copy = await browser.newPage();
        await showBoard(copy, board);
        const different = differences(await appearanceOf(site, board), await appearanceOf(copy, board));
        expect(different).toMatchObject({ boxes: [], headings: [] });
        expect(different.shareOfLostWords, JSON.stringify(different.lostWords)).toBeLessThan(0.1);
        await Promise.all([site.close(), copy.close()]);
      }),
    );
  },
);
