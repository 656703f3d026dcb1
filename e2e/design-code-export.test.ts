import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import pixelmatch from "pixelmatch";
import type { Browser, Locator, Page } from "playwright-core";
import { PNG } from "pngjs";
import { afterAll, beforeAll, expect, test } from "vitest";
import { Language, type Node, Parser } from "web-tree-sitter";
import { exportCode } from "../src/design/export/export-code";
import { launchBrowser } from "./browser";
import { answerSaveDialog, type DesignWindow, startDesignWindow } from "./design";
import { boxOf, frame, placed, showAtZoom } from "./design-canvas";
import { EXPORT_TOKENS, EXPORTED_BOARDS, EXPORTED_PICTURES, mainsOf, resolvedBoards } from "./exported-boards";
import { buildProjects, FRAMEWORKS, type Framework } from "./exported-projects";
import { routeWebFonts } from "./web-fonts";

/** The maximum share of differing pixels. It allows for antialiasing, but not for a missing word. */
const MAX_DIFFERENCE = 0.002;
/** A viewport that is large enough for all boards. */
const VIEWPORT = { width: 2200, height: 1500 };

/** The expected targets of clicks: on a link inside another one, next to it, and in a component. */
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
  const files = designWindow.newFolder();
  files.writeDesign(EXPORTED_BOARDS);
  files.write("tokens.css", EXPORT_TOKENS);
  for (const [name, picture] of Object.entries(EXPORTED_PICTURES)) files.write(name, picture);
  await designWindow.openFolder(files.folder);
  const boardOf = (id: string) => page.locator(`[data-design-canvas] [data-design-artboard="${id}"]`);
  await showAtZoom(page, page.getByLabel("Design canvas"), 1);
  // While the boards move, their text is rendered differently.
  await page.waitForFunction(() => !document.querySelector('[data-design-canvas] [style*="will-change"]'));
  // Move the boards to whole pixels, because text at fractional positions is rendered differently.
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
  await page.waitForFunction(arePicturesLoaded, EXPORTED_BOARDS.length);
  // Hide the agent's panel, which covers the bottom of the boards.
  await page.locator('[aria-label="Design agent"]').evaluateAll((panels: HTMLElement[]) => {
    for (const panel of panels) panel.style.visibility = "hidden";
  });
  canvas = await takePictures(page, boardOf);
});
afterAll(() => Promise.all([designWindow?.stop(), browser?.close()]));

/** Runs in the page. Whether the canvas shows all boards and their images, which it reads from the design's folder. */
async function arePicturesLoaded(boardCount: number): Promise<boolean> {
  const canvas = document.querySelector("[data-design-canvas]");
  // The canvas renders the boards one after another. Wait until each has layers.
  const filled = canvas?.querySelectorAll("[data-design-artboard]:has([data-node])").length;
  if (filled !== boardCount) return false;
  const inStyles = canvas?.innerHTML.match(/--design-asset-\d+/g) ?? [];
  const backgrounds = inStyles.map((name) =>
    Object.assign(new Image(), { src: document.documentElement.style.getPropertyValue(name).slice(5, -2) }),
  );
  const loaded = [...(canvas?.querySelectorAll("img") ?? []), ...backgrounds].map((image) => image.decode());
  return Promise.all(loaded).then(
    () => true,
    () => false,
  );
}

async function takePictures(page: Page, locate: (id: string) => Locator): Promise<Pictures> {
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

/** Returns the share of differing pixels for each board that does not match the one on the canvas. */
function findDifferences(pictures: Pictures): Record<string, number> {
  const shares = Array.from(canvas, ([id, { data, width, height }]) => {
    const other = pictures.get(id)?.data ?? data;
    return [id, pixelmatch(data, other, undefined, width, height) / (width * height)] as const;
  });
  return Object.fromEntries(shares.filter(([, share]) => share > MAX_DIFFERENCE));
}

test("the HTML of each board looks like the board", async () => {
  const page = await browser.newPage({ viewport: VIEWPORT });
  await routeWebFonts(page);
  await page.route("http://exported.localhost/**", (route) => {
    const name = decodeURIComponent(new URL(route.request().url()).pathname.slice(1));
    const body = EXPORTED_PICTURES[name] ?? "<!doctype html>";
    return route.fulfill({ body, contentType: typeof body === "string" ? "text/html" : "image/png" });
  });
  await page.goto("http://exported.localhost/");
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
  expect(findDifferences(await takePictures(page, (id) => page.locator(`#${id}`)))).toEqual({});
});

test("the pictures that are saved of a board look like it", async () => {
  const viewer = await openViewer();
  for (const id of ["pictures", "direction"]) {
    for (const format of ["PNG", "SVG", "PDF"] as const) {
      const content = await exportBoard(id, format);
      const picture = format === "PNG" ? content : await showFile(viewer, content, format);
      expect(findDifferences(new Map([[id, PNG.sync.read(picture)]])), `${id} as ${format}`).toEqual({});
    }
  }
});

test("a PDF shows masked content in every viewer, without thin lines beside a mask with fractional coordinates", async () => {
  const circle = { ...frame("circle", { ...placed(20.3, 20.3, 100, 100), "border-radius": "50%" }), mask: true };
  const masked = frame("masked", { ...placed(0, 0, 200, 200), "background-color": "#000" });
  const tree = frame("root", { "background-color": "#fff" }, [circle, masked]);
  await designWindow.openDesign([{ id: "badge", name: "badge", width: 200, height: 200, tree }]);
  const pdf = await exportBoard("badge", "PDF");
  // Viewers such as GNOME's ignore functions that change a mask, and would show content that is outside of it.
  expect(pdf.includes("/TR ")).toBe(false);
  const picture = await showFile(await openViewer(), pdf, "PDF");
  const { data, width, height } = PNG.sync.read(picture);
  const isOutside = (index: number) => Math.hypot((index % width) - 70, Math.floor(index / width) - 70) > 53;
  const outside = Array.from({ length: width * height }, (_, index) => index).filter(isOutside);
  expect(data[(70 * width + 70) * 4]).toBe(0);
  expect(outside.filter((index) => data[index * 4] !== 255).length).toBe(0);
});

async function exportBoard(id: string, format: "PNG" | "SVG" | "PDF"): Promise<Buffer> {
  const { page } = designWindow;
  await page.locator(`[data-board-label="${id}"]`).click();
  await page.getByRole("radio", { name: format, exact: true }).click();
  if (format === "PNG") await page.getByRole("radio", { name: "1x", exact: true }).click();
  await page.getByRole("button", { name: `Export ${id}`, exact: true }).click();
  const file = await answerSaveDialog(designWindow);
  await page
    .getByRole("status")
    .filter({ hasText: `Exported ${id} as ${format}` })
    .waitFor();
  return readFileSync(file);
}

/** Opens a page with PDF.js, in which `showFile` renders exported files. */
async function openViewer(): Promise<Page> {
  const viewer = await browser.newPage({ viewport: VIEWPORT });
  await viewer.route("http://viewer.localhost/**", (route) => {
    const name = new URL(route.request().url()).pathname.slice(1);
    const script = `<script type="module">import * as pdfjs from "/pdf.mjs"; Object.assign(window, { pdfjs })</script>`;
    if (!name)
      return route.fulfill({ body: `<!doctype html><body style="margin: 0">${script}`, contentType: "text/html" });
    return route.fulfill({ path: `node_modules/pdfjs-dist/build/${name}`, contentType: "text/javascript" });
  });
  return viewer;
}

/** Renders an SVG, or the first page of a PDF, without the editor. */
async function showFile(viewer: Page, content: Buffer, format: "SVG" | "PDF"): Promise<Buffer> {
  await viewer.goto("http://viewer.localhost/");
  await viewer.evaluate(
    async ([data, isPdf]) => {
      const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0));
      const image = isPdf ? document.createElement("canvas") : new Image();
      image.style.display = "block";
      document.body.append(image);
      if (image instanceof HTMLImageElement) {
        image.src = URL.createObjectURL(new Blob([bytes], { type: "image/svg+xml" }));
        return image.decode();
      }
      const { pdfjs } = window as unknown as { pdfjs: typeof import("pdfjs-dist") };
      pdfjs.GlobalWorkerOptions.workerSrc = "/pdf.worker.mjs";
      const page = await (await pdfjs.getDocument({ data: bytes }).promise).getPage(1);
      const viewport = page.getViewport({ scale: 96 / 72 });
      Object.assign(image, { width: Math.round(viewport.width), height: Math.round(viewport.height) });
      await page.render({ canvas: image, viewport }).promise;
    },
    [content.toString("base64"), format === "PDF"] as const,
  );
  return viewer.locator("img, canvas").screenshot();
}

test("the components of each framework compile and look like the boards", async () => {
  const boards = resolvedBoards();
  const design = { tokens: EXPORT_TOKENS, mains: mainsOf(boards), boards: boards.map(({ tree }) => tree) };
  const exportAll = (format: Framework) =>
    boards.map(({ board, tree }) => ({
      board,
      code: exportCode(format, [tree], { ...design, name: board.id, mode: board.mode, board }),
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
      const found = findDifferences(await takePictures(page, boardOf));
      for (const [board, words, hash] of LINKS) {
        await boardOf(board).getByText(words).first().click();
        await expect.poll(() => new URL(page.url()).hash, { message: `${framework}: ${words}` }).toBe(hash);
      }
      return { framework, found };
    }),
  );
  expect(results).toEqual(FRAMEWORKS.map((framework) => ({ framework, found: {} })));
});

// Only check the syntax, because the frameworks' libraries are not available here.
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
    // Remove previews, which the parser's grammar does not support.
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
