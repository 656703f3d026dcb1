import { createRequire } from "node:module";
import pixelmatch from "pixelmatch";
import type { Browser, Locator, Page } from "playwright-core";
import { PNG } from "pngjs";
import { afterAll, beforeAll, expect, test } from "vitest";
import { Language, type Node, Parser } from "web-tree-sitter";
import { exportCode } from "../src/design/export/export-code";
import { launchBrowser } from "./browser";
import { type DesignWindow, startDesignWindow } from "./design";
import { boxOf, showAtZoom } from "./design-canvas";
import { EXPORT_TOKENS, EXPORTED_BOARDS, mainsOf, resolvedBoards } from "./exported-boards";
import { buildProjects, FRAMEWORKS, type Framework } from "./exported-projects";
import { routeWebFonts } from "./web-fonts";

/** Leaves room for antialiasing. A missing word differs in more pixels. */
const MAX_DIFFERENCE = 0.002;
/** Shows all boards at once. */
const VIEWPORT = { width: 2200, height: 1500 };

/** Where clicks lead: in a link inside another one, beside it, and in a component. */
const LINKS = [
  ["elements", "Inner", "#grid"],
  ["elements", "Beside", "#flex"],
  ["instances", "Title", "#grid"],
] as const;

type Pictures = ReadonlyMap<string, PNG>;

let designWindow: DesignWindow;
let browser: Browser;
let canvas: Pictures;

beforeAll(async () => {
  [designWindow, browser] = await Promise.all([startDesignWindow(), launchBrowser()]);
  const { page } = designWindow;
  await page.setViewportSize(VIEWPORT);
  await designWindow.openDesign(EXPORTED_BOARDS, { tokens: EXPORT_TOKENS });
  const boardOf = (id: string) => page.locator(`[data-design-canvas] [data-design-artboard="${id}"]`);
  await showAtZoom(page, page.getByLabel("Design canvas"), 1);
  // Between two pixels, text would look different from the same text in a page.
  await page
    .locator('[style*="scale("]')
    .first()
    .evaluate((boards: HTMLElement) => {
      const { x, y } = boards.getBoundingClientRect();
      boards.style.translate = `${Math.round(x) - x}px ${Math.round(y) - y}px`;
    });
  await page.waitForFunction(() =>
    [...document.querySelectorAll<HTMLLinkElement>("link[data-design-font]")].every(({ sheet }) => sheet),
  );
  // The agent's panel lies over the boards at the bottom.
  await page.locator('[aria-label="Design agent"]').evaluateAll((panels: HTMLElement[]) => {
    for (const panel of panels) panel.style.visibility = "hidden";
  });
  canvas = await photograph(page, boardOf);
});
afterAll(() => Promise.all([designWindow?.stop(), browser?.close()]));

async function photograph(page: Page, locate: (id: string) => Locator): Promise<Pictures> {
  await page.evaluate(() => document.fonts.ready);
  const all = PNG.sync.read(await page.screenshot());
  const pictures = new Map<string, PNG>();
  for (const { id } of EXPORTED_BOARDS) {
    const { x, y, width, height } = await boxOf(locate(id));
    const picture = new PNG({ width, height });
    PNG.bitblt(all, picture, x, y, width, height);
    pictures.set(id, picture);
  }
  return pictures;
}

/** The share of differing pixels of each board that does not look like the one on the canvas. */
function differences(pictures: Pictures): Record<string, number> {
  const shares = Array.from(canvas, ([id, { data, width, height }]) => {
    const other = pictures.get(id)?.data ?? data;
    return [id, pixelmatch(data, other, undefined, width, height) / (width * height)] as const;
  });
  return Object.fromEntries(shares.filter(([, share]) => share > MAX_DIFFERENCE));
}

test("the HTML of each board looks like the board", async () => {
  const page = await browser.newPage({ viewport: VIEWPORT });
  await routeWebFonts(page);
  const documents = resolvedBoards().map(({ board, tree }) => ({
    ...board,
    srcdoc: exportCode("html", [tree], { name: board.id, tokens: EXPORT_TOKENS, mode: board.mode, board }),
  }));
  await page.evaluate(async (boards) => {
    const loaded = boards.map(async ({ id, x, y, width, height, srcdoc }) => {
      const frame = Object.assign(document.createElement("iframe"), { id, srcdoc });
      frame.style.cssText = `position: absolute; border: 0; left: ${x}px; top: ${y}px; width: ${width}px; height: ${height}px`;
      const load = new Promise((resolve) => frame.addEventListener("load", resolve));
      document.body.append(frame);
      await load;
      await frame.contentDocument?.fonts.ready;
    });
    await Promise.all(loaded);
  }, documents);
  expect(differences(await photograph(page, (id) => page.locator(`#${id}`)))).toEqual({});
});

test("the components of each framework compile and look like the boards", async () => {
  const boards = resolvedBoards();
  const mains = mainsOf(boards);
  const exportAll = (format: Framework) =>
    boards.map(({ board, tree }) => ({
      board,
      code: exportCode(format, [tree], { name: board.id, tokens: EXPORT_TOKENS, mode: board.mode, board, mains }),
    }));
  const projects = await buildProjects({
    react: exportAll("react"),
    tailwind: exportAll("tailwind"),
    vue: exportAll("vue"),
    svelte: exportAll("svelte"),
  });
  const results = await Promise.all(
    FRAMEWORKS.map(async (framework) => {
      const page = await browser.newPage({ viewport: VIEWPORT });
      await routeWebFonts(page);
      await projects.open(page, framework);
      const boardOf = (id: string) => page.locator(`#${id}`);
      const found = differences(await photograph(page, boardOf));
      for (const [board, words, hash] of LINKS) {
        await boardOf(board).getByText(words).first().click();
        expect(new URL(page.url()).hash, `${framework}: ${words}`).toBe(hash);
      }
      return { framework, found };
    }),
  );
  expect(results).toEqual(FRAMEWORKS.map((framework) => ({ framework, found: {} })));
});

// Their libraries cannot be installed here, so this checks the syntax alone.
test.each([
  ["swiftui", "swift"],
  ["compose", "kotlin"],
] as const)("%s code has no syntax errors", async (format, language) => {
  await Parser.init();
  const grammar = createRequire(import.meta.url).resolve(`tree-sitter-wasms/out/tree-sitter-${language}.wasm`);
  const parser = new Parser().setLanguage(await Language.load(grammar));
  const boards = resolvedBoards();
  const mains = mainsOf(boards);
  const errors = boards.flatMap(({ board, tree }) => {
    const code = exportCode(format, [tree], { name: board.id, tokens: EXPORT_TOKENS, mode: board.mode, mains });
    // The grammar is older than previews.
    const parsed = parser.parse(code.replace(/^#Preview \{.*?^\}$/ms, ""));
    return parsed ? syntaxErrors(parsed.rootNode).map((error) => `${board.id}: ${error}`) : [`${board.id}: not parsed`];
  });
  expect(errors).toEqual([]);
});

function syntaxErrors(node: Node): string[] {
  if (!node.hasError) return [];
  if (node.isError || node.isMissing) return [`line ${node.startPosition.row + 1}: ${node.text.slice(0, 100)}`];
  return node.children.flatMap((child) => (child ? syntaxErrors(child) : []));
}
