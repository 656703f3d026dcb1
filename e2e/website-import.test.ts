import { existsSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { type Browser, chromium, type Page } from "playwright-core";
import { PNG } from "pngjs";
import { afterAll, beforeAll, expect, test } from "vitest";
import { findBrowser } from "../scripts/browser.mjs";
import { SNAPSHOT_DEVICES, type SnapshotDevice } from "../shared/design/website-import";
import { snapshotWebsite } from "../shell/design/website/import-website";
import { OffscreenBrowser } from "../shell/host/offscreen/offscreen-browser";
import { descendantsOf } from "../src/design/model/layer-tree";
import { offscreenProcessId } from "./offscreen-process";
import { appearanceOf, findDifferences, type Site, serveFolder, serveSite, showBoard } from "./website";

const folder = mkdtempSync(join(tmpdir(), "orvane-website-"));
const offscreen = new OffscreenBrowser({ program: findBrowser() ?? "chromium", folder: join(folder, "offscreen") });
/** The images that imports have stored with the design, by name. */
const stored = new Map<string, Uint8Array>();
const designs = {
  async writeAsset(_folder: unknown, name: unknown, bytes: unknown) {
    stored.set(String(name), bytes as Uint8Array);
    return `assets/${name}`;
  },
};
const walkerFile = "dist/website-walker/walker.js";
/** The file in which a fake system opener records the addresses that websites open in other programs. */
const openedOutside = join(folder, "opened");
writeFileSync(join(folder, "xdg-open"), `#!/bin/sh\necho "$1" >> '${openedOutside}'\n`, { mode: 0o755 });
process.env.PATH = folder + delimiter + process.env.PATH;
let browser: Browser;
let template: Site;

beforeAll(async () => {
  const args = ["--font-render-hinting=none", "--hide-scrollbars"];
  browser = await chromium.launch({ executablePath: findBrowser(), args });
  template = await serveFolder("node_modules/startbootstrap-sb-admin-2");
});
afterAll(async () => {
  template.close();
  await Promise.all([browser.close(), offscreen.close()]);
  rmSync(folder, { recursive: true });
});

function importSite(url: string, device: SnapshotDevice = "zoravar", fontService = "") {
  const fonts = Promise.resolve({ fontStylesheetUrl: fontService, fontFilesUrl: fontService });
  return snapshotWebsite({ url, device }, { designs, offscreen, fonts, walkerFile });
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
        const different = findDifferences(await appearanceOf(site, board), await appearanceOf(copy, board));
        expect(different).toMatchObject({ boxes: [], headings: [] });
        expect(different.shareOfLostWords, JSON.stringify(different.lostWords)).toBeLessThan(0.1);
        await Promise.all([site.close(), copy.close()]);
      }),
    );
  },
);

const MASK = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 10 10"><circle id="dot" cx="5" cy="5" r="5"/></svg>`;

/** A drawing that is too long for a style value of the design format. */
const LONG_DRAWING = MASK.replace('r="5"', `r="50%"${" ".repeat(2000)}`);

/** A page with content that depends on its own styles, scripts and files. */
const PARTS_PAGE = `<!doctype html><title>Parts</title>
<style>
  body { margin: 0; font: 16px/24px sans-serif }
  ol { counter-reset: step; list-style: none; margin: 0; padding: 0 }
  ol li { counter-increment: step }
  ol li::before { content: counter(step, upper-roman) ". "; color: rgb(200, 0, 0) }
  body { counter-reset: chapter }
  section { display: flow-root; height: 0 }
  h4 { counter-reset: part }
  h4::before { counter-increment: chapter; content: counter(chapter) " " }
  h5::before { counter-increment: part; content: counter(chapter) "." counter(part) " " }
  .bar::after { content: ""; display: block; width: 50px; height: 6px; background: rgb(0, 0, 200) }
  .star::before { content: "\\e900"; font-size: 20px }
  .dot { width: 20px; height: 20px; background: rgb(0, 150, 0); mask: url(/dot.svg) center / contain no-repeat }
  .ring { width: 20px; height: 20px; background: rgb(0, 0, 150); mask: url("data:image/svg+xml,${MASK.replaceAll('"', "'")}") }
  .lost { width: 20px; height: 20px; background: rgb(9, 9, 9); mask: url(/missing.svg) }
  .icon { color: rgb(1, 2, 3); fill: currentColor; stroke-width: 2; width: 24px; height: 24px; filter: invert(1) }
  header { position: fixed; top: 0; right: 0; width: 200px; height: 40px; background: rgb(250, 250, 0); z-index: 7 }
  .aside { float: left; width: 100px; height: 60px }
  .beside { width: 200px; height: 60px; margin: 0 }
  ul { list-style: inside; margin: 0; padding: 0 }
  .half { display: inline-block; transform: scale(0.5); font-size: 20px; background: rgb(0, 99, 99); border-radius: calc(infinity * 1px) }
  .even { width: 200px; text-wrap: balance }
  .tick::before { content: ""; position: absolute; width: 14px; height: 8px; border-left: 2px solid rgb(0, 88, 0); rotate: -45deg }
  .ribbon::after { content: "Sale"; position: absolute; background: rgb(0, 44, 0); padding: 0 50px; rotate: 45deg }
  .arrow { width: 30px; height: 10px; background: rgb(0, 0, 88); transform: rotate(90deg) }
  .side { writing-mode: vertical-rl; height: 120px; color: rgb(88, 0, 0) }
  dialog { border: 0; background: rgb(255, 0, 255) }
  .labelled::placeholder { color: transparent }
  dialog::backdrop { background: rgba(0, 0, 0, 0.5) }
</style>
<div style="overflow: hidden; height: 400px"><header>Fixed</header>
  <ol><li>One</li><li>Two</li></ol>
  <section><h4>A</h4><h5>B</h5></section><section><h4>C</h4><h5>D</h5><h5>E</h5></section>
  <p class="bar">Read <a href="/more" style="color: rgb(0, 90, 0); text-decoration: none">more</a> <q>now</q>.</p>
  <i class="star"></i><div class="dot"></div><div class="ring"></div><div class="lost"></div>
  <svg style="display: none"><symbol id="box" stroke="red" viewBox="0 0 10 10"><rect width="10" height="10"/></symbol></svg>
  <svg class="icon" aria-label="Box" style="padding: 4px"><use href="#box"/></svg>
  <svg class="icon" aria-label="Dot"><use href="/dot.svg#dot"/></svg>
  <site-card>Light <b slot="title">Title</b></site-card>
  <div class="aside"></div><p class="beside">Some words beside a box</p>
  <ul><li>Inside</li></ul><ul style="list-style: decimal; margin-left: 40px"><li value="7"><a href="/out" style="color: rgb(0, 70, 0)">Outside</a></li></ul>
  <p><b>Name</b>(x)<a style="visibility: hidden" href="#x">#</a></p><span class="half">5</span>
  <p><a href="/in">Log in</a><a href="/up" style="margin-left: 20px">Sign up</a></p><p><b>No</b><i style="font: 40px/60px serif">Gap</i></p>
  <section><p>$19<s style="margin-left: 6px">$24</s></p><p><a href="/buy" style="border: 1px solid rgb(77, 0, 0); padding: 4px 12px">Buy</a></p><p class="even">A headline on two even lines</p><p style="width: 200px; line-height: 1.5"><b style="font-size: 40px">Large words</b></p></section>
  <section class="tick ribbon"><div class="arrow"></div><div class="side">Give feedback</div><div style="transform: rotate(45deg); width: 100px; color: rgb(0, 0, 66)">New in</div>
    <b style="display: inline-block; rotate: 180deg; scale: 0.5"><svg aria-label="Back" viewBox="0 0 9 5" style="width: 72px; height: 40px; transform: rotate(-90deg) scaleX(-1)"><path d="M0 0h9z"/></svg></b>
    <div style="transform: rotate(45deg); width: 40px"><div style="transform: rotate(-45deg); width: 40px; height: 40px; background: rgb(0, 99, 0)"></div></div></section>
  <table><tr><td style="padding: 0; height: 84px">Cell</table><div style="display: grid; place-items: center">Grid</div>
  <label>On two
    source lines<input type="checkbox"></label><pre>if a:
    b</pre>
  <div style="height: 0; overflow: hidden"><p style="position: relative">Closed<svg viewBox="0 0 9 9" aria-label="Open" style="position: absolute; width: 9px"><path d="M0 0h9z"/></svg></p>
    <b style="position: absolute">Badge</b></div>
  <a style="position: absolute; width: 99px; text-indent: -999px">Logo</a>
  <h6 style="position: absolute; width: 99px; overflow: hidden; text-indent: 100%; white-space: nowrap">Shop</h6>
  <dialog><h2>Sign in</h2></dialog><input placeholder="Search"><input class="labelled" placeholder="Your name"><input type="checkbox">
</div>
<script>
  customElements.define("site-card", class extends HTMLElement {
    constructor() { super(); this.attachShadow({ mode: "open" }).innerHTML = "<h3><slot name=title></slot></h3><p>Inside</p>"; }
  });
  document.querySelector("dialog").showModal();
  Array.prototype.map = Element.prototype.getBoundingClientRect = JSON.stringify = () => { throw new Error("replaced") };
</script>`;

test("an import holds what only the page's own styles, scripts and files tell", async () => {
  const site = await serveSite((request, response) => {
    const isMask = request.url === "/dot.svg";
    response.setHeader("content-type", isMask ? "image/svg+xml" : "text/html");
    response.writeHead(isMask || request.url === "/" ? 200 : 404).end(isMask ? MASK : PARTS_PAGE);
  });
  const { tree, title } = await importSite(site.url);
  site.close();
  expect(title).toBe("Parts");
  const [flow, ...above] = tree.children ?? [];
  const layers = flow ? descendantsOf(flow) : [];
  const words = layers.flatMap((layer) => layer.text ?? []);
  expect(words).toEqual([
    "I.",
    "One",
    "II.",
    "Two",
    ...["1", "A", "1.1", "B", "2", "C", "2.1", "D", "2.2", "E"],
    "Read",
    "more",
    "“",
    "now",
    "”",
    ".",
    "Title",
    "Inside",
    "Some words beside a box",
    "•\u00a0Inside",
    "Outside",
    "7.\u00a0",
    "Name(x)",
    "Log in",
    "Sign up",
    "NoGap",
    "$19 $24",
    "Buy",
    "A headline on two even lines",
    "Large words",
    "Give feedback",
    "Cell",
    "Grid",
    "On two source lines",
    "if a:\n    b",
    "Search",
    "5",
    "New in",
    "Sale",
    "Badge",
  ]);
  expect(layers.find(({ text }) => text?.endsWith("beside a box"))?.style).toMatchObject({ left: "100px" });
  const layerOf = (color: string) => layers.find(({ style }) => Object.values(style).includes(color));
  expect(layerOf("rgb(0, 90, 0)")).toMatchObject({ tag: "a", href: `${site.url}/more`, text: "more" });
  expect(layers.find(({ text }) => text === "Name(x)")?.spans).toMatchObject([{ text: "Name" }, { text: "(x)" }]);
  // The panel changes the layer's colour, so the text run must not have a colour of its own: it would take precedence.
  expect(layerOf("rgb(0, 70, 0)")?.spans).toEqual([
    { text: "Outside", href: `${site.url}/out`, style: { "text-decoration": "underline" } },
  ]);
  expect(layers.find(({ text }) => text === "Cell")?.style).toMatchObject({
    "padding-top": expect.stringMatching(/^(?:29\.\d|30)px$/), // The browser rounds half of the line spacing.
  });
  expect(layers.find(({ text }) => text === "Grid")?.style).toMatchObject({
    ...{ display: "flex", "align-items": "center", "justify-content": "center" },
  });
  expect(layers.find(({ text }) => text === "Buy")?.style).toMatchObject({
    ...{ "border-top": "1px solid rgb(77, 0, 0)", "padding-left": "12px" },
  });
  expect(layerOf("rgb(0, 99, 99)")?.style).toMatchObject({
    "font-size": "10px",
    "border-radius": expect.stringMatching(/^[\d.]+(?:e\+\d+)?px$/),
  });
  expect(layers.find(({ text }) => text === "Large words")?.style["line-height"]).toBe("60px");
  expect(layerOf("2px solid rgb(0, 88, 0)")?.style).toMatchObject({ width: "16px", transform: "rotate(-45deg)" });
  expect(layerOf("rgb(0, 44, 0)")).toMatchObject({ text: "Sale", style: { transform: "rotate(45deg)" } });
  expect(layerOf("rgb(0, 0, 88)")?.style).toMatchObject({ width: "30px", height: "10px", transform: "rotate(90deg)" });
  expect(layerOf("rgb(88, 0, 0)")?.style).toMatchObject({ "writing-mode": "vertical-rl", "white-space": "nowrap" });
  expect(layerOf("rgb(0, 0, 66)")?.style).toMatchObject({
    ...{ width: "100px", height: "24px", transform: "rotate(45deg)", "white-space": "nowrap" },
  });
  expect(layers.find(({ name }) => name === "Back")).toMatchObject({
    src: expect.stringContaining(encodeURIComponent('width="36" height="20"')),
    style: { width: "36px", height: "20px", transform: "rotate(90deg) scaleX(-1)" },
  });
  expect(layerOf("rgb(0, 99, 0)")?.style).toMatchObject({ width: "40px", height: "40px" });
  expect(layerOf("rgb(0, 99, 0)")?.style).not.toHaveProperty("transform");
  // A box as narrow as its words would break the lines of a slightly wider font, which would then cover other text.
  expect(layers.find(({ text }) => text?.startsWith("A headline"))?.style).toMatchObject({
    ...{ width: "200px", "text-wrap": "balance" },
  });
  expect(layerOf("rgb(0, 0, 200)")).toMatchObject({ name: "::after", style: { width: "50px", height: "6px" } });
  for (const color of ["rgb(0, 150, 0)", "rgb(0, 0, 150)"]) {
    expect(layerOf(color)?.style["mask-image"]).toMatch(/^url\("data:image\/svg\+xml,%3Csvg.*circle/);
  }
  expect(layerOf("rgb(9, 9, 9)")).toBeUndefined(); // Without its mask, the layer would be a plain square.
  const images = layers
    .filter(({ type }) => type === "image")
    .map(({ name, src = "" }) => [name, decodeURIComponent(src)]);
  expect(images).toEqual([
    ["Icon", expect.stringMatching(/^data:image\/png/)],
    [
      "Box",
      expect.stringMatching(
        /fill: rgb\(1, 2, 3\).*stroke-width: 2.*width="24".*stroke="red" viewBox="0 0 10 10"><rect width="10" height="10"\/>/,
      ),
    ],
    ["Dot", expect.stringContaining("<circle")],
    ["Back", expect.stringContaining("<path")],
  ]);
  expect(layers.find(({ name }) => name === "Box")?.style).toMatchObject({ filter: "invert(1)", "padding-top": "4px" });
  expect(layers.find(({ text }) => text === "NoGap")?.style["line-height"]).toBe("60px");
  // The import moves the fixed header out of the clipping frame. The dialog and its backdrop cover everything else.
  const [header, backdrop, dialog] = above;
  expect(header).toMatchObject({ text: "Fixed", style: { left: "1240px", top: "0px", "z-index": "7" } });
  expect(backdrop?.style).toMatchObject({ width: "1440px", height: "900px", "background-color": "rgba(0, 0, 0, 0.5)" });
  expect(dialog).toMatchObject({ style: { "z-index": "8" }, children: [{ text: "Sign in", tag: "h2" }] });
});

const WORDS = "The old mill at the river has been grinding flour since 1764, and it still wakes before four. ".repeat(
  4,
);
const FLOATS_PAGE = `<!doctype html><title>Floats</title><style>
  body { margin: 20px; width: 600px; font: 16px/26px sans-serif }
  img, figure { width: 150px; height: 100px; margin: 0 16px 8px 0; float: left; background: rgb(0, 99, 0) }
  figure { float: right; margin: 0 0 8px 16px }
  .columns { clear: both; columns: 2 }
</style>
<figure>Wheel</figure><p>${WORDS}<a href="/mills">All of the mills in this valley</a> ${WORDS}</p>
<p><img src="${`data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'/>`}">${WORDS}<b>${WORDS}</b></p>
<div style="clear: both"><figure aria-label="Thumbnail" style="float: left"></figure><h3>Title</h3><p style="background: silver">Short</p><ul><li>Item</ul></div>
<div class="columns"><p>${WORDS}</p><p>${WORDS}</p></div><p class="columns">${WORDS}</p>
<div class="columns">${WORDS}<hr>${WORDS}</div>
<figure></figure><p>${WORDS}<q>Quoted</q> ${WORDS}</p>
<figure style="width: 570px"></figure><p>${WORDS}</p>
<div style="clear: both; width: 300px">Flour is sold on <a><i>Mondays</i>, Fridays and before each holiday</a><p>at the mill</p></div>
<div style="width: 300px">Rye and spelt are sold <a>in the shop beside the old river mill</a><p>all year</p></div>
<div style="width: 300px; text-align: center">Any questions? <a>Write to the people who run the mill</a> or come by.<p>every day</p></div>
<div style="width: 300px; text-align: right">Questions are answered each day <a>by the people who bake your bread</a><p>by letter</p></div>
<div style="width: 300px; text-align: center">The mill is open on all days but Monday, and then the <a>shop</a><p>is closed</p></div>
<div style="width: 300px">Bread with <mark style="padding: 2px 8px">the dark flour from the old mill</mark> is<p>sold out</p></div>
<div style="text-align: center"><figure></figure>${WORDS}<p>every year</p></div>
<div style="clear: both; width: 90px; line-height: 1.6"><b style="font-size: 40px">€9</b> <small>/ month</small><p>for bread</p></div>
<div style="clear: both; position: relative"><p style="position: absolute; width: 600px; background: silver">Caption</p>
<figure aria-label="Slide" style="float: left"></figure><figure style="float: left"></figure></div>`;

test("text beside floating pictures and in columns stays in its place", async () => {
  const site = await serveSite((_request, response) => {
    response.setHeader("content-type", "text/html").end(FLOATS_PAGE);
  });
  const board = await importSite(site.url);
  const [page, copy] = await Promise.all([
    browser.newPage({ viewport: { width: 1440, height: 900 } }),
    browser.newPage(),
  ]);
  await page.goto(site.url);
  await showBoard(copy, board);
  expect(findDifferences(await appearanceOf(page, board), await appearanceOf(copy, board)).lostWords).toEqual([]);
  const layers = board.tree.children ?? [];
  expect(layers.flatMap(({ spans = [] }) => spans).filter(({ href }) => href)).toMatchObject([
    { href: `${site.url}/mills` },
  ]);
  expect(layers.find(({ text }) => text === "Title")).toMatchObject({ tag: "h3", style: { left: "186px" } });
  expect(Number.parseFloat(layers.find(({ text }) => text === "•")?.style.left ?? "")).toBeGreaterThan(120);
  // Browsers paint a floating picture above the background of the paragraph after it.
  expect(layers.findIndex(({ name }) => name === "Thumbnail")).toBeGreaterThan(
    layers.findIndex(({ children }) => children?.[0]?.text === "Short"),
  );
  // Browsers paint the caption above the pictures after it, because it has an absolute position.
  const shown = await copy.evaluate(() => {
    const caption = [...document.querySelectorAll("*")].findLast((element) => element.textContent === "Caption");
    const { x = 0, y = 0 } = caption?.getBoundingClientRect() ?? {};
    return document.elementFromPoint(x + 30, y + 5)?.textContent;
  });
  expect(shown).toBe("Caption");
  await Promise.all([page.close(), copy.close()]);
  site.close();
});

test("text stays in its place if its line height is smaller than its letters", async () => {
  const site = await serveSite((_request, response) => {
    response.setHeader("content-type", "text/html").end(`<!doctype html><style>
      body { margin: 40px; font: 80px/48px "DejaVu Serif" }
      a { display: flex; width: 700px; height: 100px; align-items: center } i { width: 9px; height: 9px; background: red }
      blockquote { margin: 60px 0; font-size: 20px } blockquote::before { content: "M"; display: block; font-size: 90px }
      </style><a><i></i>Mill</a><blockquote><p>Good bread</p></blockquote>`);
  });
  const board = await importSite(site.url);
  const [page, copy] = await Promise.all([
    browser.newPage({ viewport: { width: board.width, height: board.height } }),
    browser.newPage(),
  ]);
  await page.goto(site.url);
  await showBoard(copy, board);
  const firstDarkRows = async (shown: Page) => {
    const { data, width, height } = PNG.sync.read(await shown.screenshot());
    const isDark = (y: number) =>
      data.subarray(4 * width * y, 4 * width * (y + 1)).some((v, i) => i % 4 === 1 && v < 99);
    return Array.from({ length: height }, (_, y) => y).filter((y) => isDark(y) && !isDark(y - 1));
  };
  const [rows, copied] = [await firstDarkRows(page), await firstDarkRows(copy)];
  expect(rows).toHaveLength(3);
  expect(copied).toHaveLength(3);
  for (const [index, y] of rows.entries()) expect(Math.abs(y - (copied[index] ?? 0))).toBeLessThanOrEqual(1);
  await Promise.all([page.close(), copy.close()]);
  site.close();
});

test("a site that scrolls inside an element is imported as a whole, with sections as high as on the page", async () => {
  const section = "height: 100%; scroll-snap-align: start";
  const pages: Readonly<Record<string, string>> = {
    "/snap": `<main style="position: fixed; inset: 0; overflow: auto; scroll-snap-type: y mandatory">
      <section style="${section}">First</section><section style="${section}">Second</section><footer style="height: 50px">Imprint`,
    "/app": `<body style="margin: 0"><div style="position: relative; height: 100vh; overflow: hidden">
      <aside style="width: 200px; height: 100%; background: rgb(0, 0, 99)"></aside>
      <form style="position: absolute; inset: 0 0 60px; overflow: auto"><input name="children"><div style="height: 1500px">Orders</div></form>
      <nav style="position: absolute; bottom: 0; height: 60px">Imprint</nav>`,
    "/log": `<main style="position: fixed; inset: 0; overflow: auto">${"<p>Imprint".repeat(15_000)}`,
    "/hero": `<style>html, body { margin: 0; height: 100%; overflow-x: hidden }</style>
      <div style="height: 100%"><div style="height: 100%; background: rgb(0, 99, 0)"></div></div><p style="height: 1500px">Imprint`,
    "/table": `<body style="margin: 0; display: flex; height: 100vh">
      <main style="flex: 1; overflow: auto; background: rgb(99, 0, 0)"><div style="overflow: auto"><p style="width: 3000px">Orders</div><p style="height: 1500px">Imprint`,
    "/rows": `<main style="position: fixed; inset: 0; overflow: auto"><p style="height: 9999999px">Imprint</main>
      <script>new ResizeObserver(([list]) => { document.title = list.contentRect.height }).observe(document.querySelector("main"))</script>`,
    "/menu": `<nav style="position: fixed; inset: 0; overflow: auto; visibility: hidden"><div style="height: 1500px">Closed</div></nav>Imprint`,
  };
  const site = await serveSite(({ url = "" }, response) => {
    response.setHeader("content-type", "text/html").end(`<!doctype html>${pages[url]}`);
  });
  const boards = await Promise.all(Object.keys(pages).map((path) => importSite(site.url + path)));
  const [snap, app, log, hero, table, rows, menu] = boards;
  site.close();
  expect(snap?.height).toBe(2 * 900 + 50);
  expect(app?.height).toBeGreaterThan(1500 + 60);
  expect(JSON.stringify(app?.tree)).toMatch(/"height":"900px"[^{}]*rgb\(0, 0, 99\)/);
  expect(log?.height).toBe(6000);
  expect(JSON.stringify(hero?.tree)).toMatch(/"height":"900px"[^{}]*rgb\(0, 99, 0\)/);
  expect(JSON.stringify(table?.tree)).toMatch(new RegExp(`"width":"${table?.width}px"[^{}]*rgb\\(99, 0, 0\\)`));
  expect(rows?.title).toBe("6000"); // A virtual list would render each row of a higher element.
  expect(menu?.height).toBe(900);
  for (const board of boards) expect(JSON.stringify(board?.tree)).toContain("Imprint");
});

test("a long log beside a floating picture can be imported", async () => {
  const log = "12:00 The mill is grinding\n".repeat(25_000);
  const site = await serveSite((_request, response) => {
    response.setHeader("content-type", "text/html");
    response.end(`<div style="float: right; width: 90px; height: 90px; background: green"></div><pre>${log}</pre>`);
  });
  await expect(importSite(site.url)).resolves.toMatchObject({ truncated: false });
  site.close();
});

const SCROLL_PAGE = `<!doctype html><style>
  body { margin: 0 }
  div, p { position: relative; height: 100px; margin: 0 }
  .below { position: absolute; inset: 0; z-index: -1; background: rgb(0, 0, 200) }
  .moved { position: static; transform: translateX(0) }
  .moved p { flex: none; width: 100% }
  .green { background: rgb(0, 99, 0) }
  .reveal { background: rgb(200, 0, 0); opacity: 0; top: 40px; transition: all 5s 1s }
  .reveal.seen { opacity: 1; top: 0 }
</style>
<div style="background: white"><div style="isolation: isolate"><p class="below"></p></div></div>
<div style="background: white; transform: translateX(0)"><p class="below"></p></div>
<div><p style="position: absolute; inset: 0; background: red"></p><p class="moved green"></p></div>
<div style="overflow: hidden"><div class="moved" style="display: flex; translate: -100%; z-index: 1"><p></p><p class="green"></p></div></div>
<div style="height: 700px"></div><div style="position: static"><p class="below" style="inset: 1100px 0 0; height: 100px"></p></div>
<div class="reveal"></div><b>0</b>
<script>new IntersectionObserver(([{ isIntersecting, target }]) => {
    target.classList.toggle("seen", isIntersecting);
    const number = document.querySelector("b");
    if (!isIntersecting || number.textContent > 0) return;
    const timer = setInterval(() => {
      if (++number.textContent === 42) clearInterval(timer);
    }, 40);
  }).observe(document.querySelector(".reveal"))</script>`;

test("a board shows layers in painting order, moved carousels, and content that appears or counts up on scrolling", async () => {
  const site = await serveSite(({ url }, response) => {
    const style = url === "/body" ? "<style>html, body { height: 100%; overflow-x: hidden }</style>" : "";
    response.setHeader("content-type", "text/html").end(SCROLL_PAGE + style);
  });
  const [board, ofBody] = await Promise.all([importSite(site.url), importSite(`${site.url}/body`)]);
  site.close();
  expect(JSON.stringify(ofBody.tree)).toContain("rgb(200, 0, 0)");
  const page = await browser.newPage();
  await showBoard(page, board);
  const { data, width } = PNG.sync.read(await page.screenshot());
  const colorAt = (y: number) => [...data.subarray(4 * width * y, 4 * width * y + 3)];
  expect([50, 150, 250, 350, 1150, 1201].map(colorAt)).toEqual([
    [0, 0, 200],
    [0, 0, 200],
    [0, 99, 0],
    [0, 99, 0],
    [0, 0, 200],
    [200, 0, 0],
  ]);
  expect(await page.locator("body").innerText()).toContain("42");
  await page.close();
});

test("long drawings and pictures of a local server become files of the design, lost ones are named, and Hebrew keeps its side", async () => {
  const picture = PNG.sync.write(new PNG({ width: 40, height: 30 }));
  const site = await serveSite((request, response) => {
    const isPicture = /^\/(?:hero|back)\.png/.test(request.url ?? "");
    response.setHeader("content-type", isPicture ? "image/png" : "text/html; charset=utf-8");
    if (isPicture) return response.end(picture);
    response.setHeader("content-security-policy", "connect-src 'self'");
    response.writeHead(request.url === "/" ? 200 : 404).end(`<!doctype html><body style="margin: 0">
      <style>img, div { display: block; width: 80px; height: 60px }</style>
      <img src="/hero.png?size=2"><img src="/gone.jpg"><img src="http://localhost:1/far.gif">
      <svg style="display: block" width="80" height="60"><title>${"Hill ".repeat(9_000)}</title><rect width="9" height="9"/></svg>
      <div style="background: linear-gradient(red, blue), url(/back.png)"></div>
      <div style="background: url(data:image/svg+xml;base64,${btoa(LONG_DRAWING)})"></div>
      <div style="background: url(&quot;data:image/svg+xml,${LONG_DRAWING.replaceAll('"', "'")}&quot;)"></div>
      <p dir="rtl" lang="he">שלום</p>
      <ol dir="rtl"><li>לחם</li></ol>
      <style>@font-face { font-family: Narrow; src: local("DejaVu Sans Condensed") }</style>
      <p style="font: 20px Narrow, 'DejaVu Sans'">Fresh bread</p>
      <style>@font-face { font-family: Slim; src: local("DejaVu Sans Condensed") }</style>
      <p style="font: 20px Slim, 'DejaVu Sans'">from our oven</p>
      <style>.shiny { background: linear-gradient(90deg, red, blue) text; -webkit-text-fill-color: transparent }</style>
      <h1 class="shiny">Baked</h1><h2>every <span class="shiny">day</span></h2>
      <h3>and <a href="/night" class="shiny" style="color: transparent">every <i>night</i></a></h3>`);
  });
  const fontService = await serveSite((request, response) => {
    const isServed = request.url === "/css2?family=Slim&display=swap";
    response.writeHead(isServed ? 200 : 404, { "access-control-allow-origin": "*" }).end();
  });
  const { tree, missing } = await importSite(site.url, "zoravar", fontService.url);
  site.close();
  fontService.close();
  expect(missing.toSorted()).toEqual(["far.gif", "gone.jpg"]);
  expect(tree.children).toMatchObject([
    { src: "assets/hero.png" },
    { type: "image", src: "assets/picture.svg" },
    { style: { "background-image": expect.stringMatching(/^linear-gradient\(.*url\("assets\/back\.png"\)$/) } },
    { style: { "background-image": 'url("assets/picture.svg")' } },
    { style: { "background-image": 'url("assets/picture.svg")' } },
    { text: "שלום", style: { direction: "rtl", "text-align": "right" } },
    { text: "לחם" },
    { text: "1.\u00a0", style: { left: "1400px", direction: "rtl" } },
    { text: "Fresh bread", style: { "letter-spacing": expect.stringMatching(/^-[12]\.\d+px$/) } },
    // Boards load this text's font from the font service, so its letters need no tighter spacing.
    { text: "from our oven", style: expect.not.objectContaining({ "letter-spacing": expect.anything() }) },
    { text: "Baked", style: { "background-clip": "text", color: "transparent" } },
    { text: "every day", spans: [{ text: "every " }, { text: "day", style: { color: "rgb(255, 0, 0)" } }] },
    {
      text: "and every night",
      spans: [{ text: "and " }, ...["every ", "night"].map((text) => ({ text, style: { color: "rgb(255, 0, 0)" } }))],
    },
  ]);
  expect(["hero.png", "back.png"].map((name) => stored.get(name))).toEqual([picture, picture]);
});

test("pages that misbehave are imported, and open and save nothing", async () => {
  const requests: string[] = [];
  const pages: Readonly<Record<string, string>> = {
    neverLoaded: `neverLoaded<img src="/nothing">`,
    neverParsed: "neverParsed",
    loops: "loops<script>setTimeout(() => { for (;;); }, 100)</script>",
    // The import scrolls while it reads the page.
    leaves: `<p style="height: 3000px">leaves</p><script>onscroll = () => { location = "/arrived" }</script>`,
    arrived: "arrived",
    deep: `<script>
      let inner = document.body;
      for (let level = 0; level < 2000; level++) inner = inner.appendChild(document.createElement("div"));
      inner.textContent = "deep";
    </script>`,
    hotel: `<form>hotel<input type="hidden" name="children"></form>`,
    mails: `mails<script>location = "mailto:someone@example.com"</script>`,
    asks: `asks<a href="/window" target="_blank"></a><script>
      alert(1);
      if (confirm(2) || prompt(3)) document.body.append("confirmed");
      setInterval(() => { open("/window"); document.querySelector("a").click(); }, 200);
      Notification.requestPermission().then((state) => document.body.append(", ", state));
      onbeforeunload = () => "stay";
    </script>`,
  };
  const site = await serveSite((request, response) => {
    const path = (request.url ?? "").slice(1);
    requests.push(path);
    if (path === "nothing" || path === "silent") return;
    if (path === "toFile") return response.writeHead(302, { location: "file:///etc/hostname" }).end();
    if (path === "saves") response.setHeader("content-disposition", "attachment");
    response.setHeader("content-type", "text/html");
    response.write(`<!doctype html><body>${pages[path] ?? ""}`);
    if (path !== "neverParsed") response.end();
  });
  const silent = importSite(`${site.url}/silent`).catch(String);
  const wordsOf = async (path: string): Promise<string> => {
    const { tree } = await importSite(`${site.url}/${path}`);
    return (tree.children ?? []).map(({ text }) => text).join(" ");
  };
  const imported = Promise.all(Object.keys(pages).map(wordsOf));
  await expect(wordsOf("toFile")).rejects.toThrow("That page didn't load (ERR_BLOCKED_BY_CLIENT)");
  await expect(wordsOf("saves")).rejects.toThrow("That page had nothing to import");
  expect(await imported).toEqual([
    "neverLoaded",
    "neverParsed",
    "loops",
    "arrived",
    "arrived",
    "deep",
    "hotel",
    "mails",
    "asks , denied",
  ]);
  expect(await silent).toContain("That page didn't load (ERR_TIMED_OUT)");
  expect(requests).not.toContain("window");
  expect(existsSync(openedOutside)).toBe(false);
  site.close();
});

test("an import fails when the offscreen browser is killed, and the next one works", async () => {
  let isRequested = () => {};
  const requested = new Promise<void>((resolve) => {
    isRequested = resolve;
  });
  const site = await serveSite((_request, response) => {
    isRequested();
    response.setHeader("content-type", "text/html");
    response.end("Hello");
  });
  const failed = expect(importSite(site.url)).rejects.toThrow("The offscreen browser has ended. Try again.");
  await requested;
  process.kill(offscreenProcessId(folder), "SIGKILL");
  await failed;
  expect(await importSite(site.url)).toMatchObject({ title: "127.0.0.1", nodes: 2 });
  site.close();
});
