import { mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { Resvg } from "@resvg/resvg-js";
import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import pixelmatch from "pixelmatch";
import { PNG } from "pngjs";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { DesignNodeInput, DesignShader, DesignStyle } from "../shared/design/types";
import { expectAccessible } from "./accessibility";
import { answerSaveDialog, type DesignFiles, type DesignWindow, startDesignWindow } from "./design";
import { expectHint, frame, layer, placed } from "./design-canvas";
import { offscreenProcessId } from "./offscreen-process";

let window: DesignWindow;
beforeAll(async () => {
  window = await startDesignWindow();
});
afterAll(() => window.stop());

const notice = (text: string) => window.page.getByRole("status").filter({ hasText: text });

const saveAs = (name?: string) => answerSaveDialog(window, name);

const PHONE = {
  id: "phone",
  name: "Phone",
  width: 390,
  height: 844,
  tree: {
    type: "frame",
    name: "Phone",
    style: { background: "#fdf6e3", color: "#224466", "font-family": "Lora", padding: "24px" },
    children: [
      { id: "title", type: "text", name: "Title", text: "Hello pictures", style: { "font-size": "32px" } },
      { id: "logo", type: "image", name: "Logo", src: "assets/logo.png", style: { width: "100px", height: "100px" } },
      {
        id: "card",
        type: "frame",
        name: "Card",
        style: {
          position: "absolute",
          left: "calc(25% + 24px)",
          top: "400px",
          width: "50%",
          translate: "-50%",
          padding: "16px",
          background: "linear-gradient(#ffffff, #dde8ff)",
        },
        children: [{ id: "words", type: "text", name: "Words", text: "A card with words that take two lines" }],
      },
    ],
  },
} as const;

const exportButton = (name: string) => window.page.getByRole("button", { name: `Export ${name}`, exact: true });
const chooseOption = (name: string) => window.page.getByRole("radio", { name, exact: true }).click();
const readPng = (file: string) => PNG.sync.read(readFileSync(file));

/** Exports the selection, by default under the suggested name, and resolves to the file. */
async function exportSelection(name: string, format = "PNG", fileName?: string): Promise<string> {
  await exportButton(name).click();
  const file = await saveAs(fileName);
  await notice(`Exported ${name} as ${format}`).waitFor();
  return file;
}

async function openPhone(): Promise<DesignFiles> {
  const files = await window.openDesign([PHONE]);
  const logo = new PNG({ width: 1, height: 1 });
  logo.data.set([255, 0, 0, 255]);
  mkdirSync(files.path("assets"), { recursive: true });
  writeFileSync(files.path("assets/logo.png"), PNG.sync.write(logo));
  await window.page.locator("[data-board-label=phone]").click();
  return files;
}

function shareOfDifferingPixels(one: PNG, other: PNG): number {
  expect([one.width, one.height]).toEqual([other.width, other.height]);
  const { width, height } = one;
  return pixelmatch(one.data, other.data, undefined, width, height, { threshold: 0.2 }) / (width * height);
}

function crop(png: PNG, x: number, y: number, { width, height }: PNG): PNG {
  const part = new PNG({ width, height });
  PNG.bitblt(png, part, x, y, width, height);
  return part;
}

const text = (id: string, words: string, style: DesignStyle): DesignNodeInput => ({
  id,
  type: "text",
  text: words,
  style,
});

const WIDE_SVG = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 100"><rect width="200" height="100" fill="#7c3aed"/><circle cx="100" cy="50" r="30" fill="#fde047"/></svg>`;

/** A board with one example of everything that an SVG can express. */
const VARIED: DesignNodeInput = {
  type: "frame",
  style: { background: "linear-gradient(to right, #fff7ed, #dbeafe)", "font-family": "DejaVu Sans" },
  children: [
    frame("card", {
      ...placed(20, 20, 200, 120),
      background: "#ffffff",
      "border-radius": "16px 4px",
      border: "2px solid #334155",
      "box-shadow": "0 6px 12px rgba(0, 0, 0, 0.3), inset 0 0 8px rgba(0, 0, 255, 0.4)",
    }),
    frame("sun", {
      ...placed(240, 20, 120, 120),
      background: "radial-gradient(circle at 30% 30%, #fde68a, #b45309)",
      filter: "grayscale(1) invert(1)",
    }),
    frame("turned", {
      ...placed(420, 40, 100, 60),
      transform: "rotate(30deg)",
      background: "var(--brand)",
      opacity: "0.6",
    }),
    frame("cut", { ...placed(20, 170, 120, 80), overflow: "hidden", "border-radius": "40px" }, [
      frame("inside", { ...placed(60, 20, 120, 80), background: "#0ea5e9" }),
    ]),
    frame("group", { ...placed(160, 150, 120, 120), "background-color": "transparent" }, [
      { ...frame("mask", { ...placed(20, 20, 80, 80), "border-radius": "50%" }), mask: true },
      frame("masked", { ...placed(0, 0, 80, 80), background: "#16a34a" }),
    ]),
    frame("whole", { ...placed(440, 270, 140, 90), "background-color": "transparent" }, [
      // Without a height in pixels, a mask clips nothing.
      { ...frame("open-mask", { position: "absolute", left: "0px", top: "0px", width: "20px" }), mask: true },
      frame("unmasked", { ...placed(0, 0, 140, 90), background: "#0f766e" }),
    ]),
    {
      id: "star",
      type: "vector",
      viewBox: "0 0 10 10",
      paths: [{ d: "M5 0L10 10L0 4L10 4L0 10Z", fill: "var(--brand)", stroke: "#111827", strokeWidth: 2 }],
      style: { position: "absolute", left: "300px", top: "170px", width: "80px", height: "80px" },
    },
    {
      id: "picture",
      type: "image",
      src: `data:image/svg+xml,${encodeURIComponent(WIDE_SVG)}`,
      style: { ...placed(420, 140, 80, 120), "object-fit": "cover", "border-radius": "12px" },
    },
    frame("product", placed(520, 20, 70, 240), [
      frame("tag", { ...placed(0, 0, 70, 120), background: "#dc2626" }),
      frame("shot", { height: "240px", background: "#fde047" }),
    ]),
    text("words", "Words that wrap onto several\u0002 lines of text", {
      ...{ position: "absolute", left: "20px", top: "280px", width: "260px" },
      ...{ "font-size": "24px", "text-align": "center", color: "#1e3a8a" },
    }),
    {
      ...text("list", "First\nSecond", { position: "absolute", left: "320px", top: "280px", "font-size": "20px" }),
      tag: "ol",
    },
    {
      ...text("highlight", "Now here", { position: "absolute", left: "320px", top: "370px", "font-size": "60px" }),
      spans: [{ text: "Now", style: { color: "#ffffff", "background-color": "#b91c1c" } }, { text: " here" }],
    },
    frame("slanted", {
      ...placed(20, 390, 130, 100),
      background: "#7c3aed",
      "clip-path": "polygon(0 0, 100% 0, 100% calc(100% - 80px), 0 100%)",
    }),
    frame(
      "fading",
      { ...placed(160, 390, 130, 100), "mask-image": "linear-gradient(to right, oklch(0.2 0.1 200), transparent)" },
      [frame("faded", { height: "100px", background: "#be185d" })],
    ),
    frame("sale", { ...placed(320, 450, 200, 40), display: "flex", "text-decoration": "line-through" }, [
      text("former", "$120", { "font-size": "30px" }),
      text("offer", "$90", { "font-size": "30px", position: "absolute", left: "100px" }),
    ]),
  ],
};

test("a board becomes a sharp PNG, and a layer alone looks as it does on its board", async () => {
  await openPhone();
  const file = await exportSelection("Phone");
  const board = readPng(file);
  expect(file).toMatch(/Phone@2x\.png$/);
  expect([board.width, board.height]).toEqual([780, 1688]);
  // Check the colour of the logo, which is a file of the design.
  expect([...board.data.subarray((240 * 780 + 100) * 4).subarray(0, 3)]).toEqual([255, 0, 0]);

  await layer(window.page, "card").click({ position: { x: 3, y: 3 } });
  const card = readPng(`${await exportSelection("Card", "PNG", "Card v1.2")}.png`);
  expect(shareOfDifferingPixels(card, crop(board, 48, 800, card))).toBeLessThan(0.01);
});

/** Draws an SVG in the browser, as an `<img>` would show it. */
async function renderInBrowser(svg: string): Promise<PNG> {
  const png = await window.page.evaluate(async (markup) => {
    const image = new Image();
    image.src = `data:image/svg+xml,${encodeURIComponent(markup)}`;
    await image.decode();
    const canvas = Object.assign(document.createElement("canvas"), { width: image.width, height: image.height });
    canvas.getContext("2d")?.drawImage(image, 0, 0);
    return canvas.toDataURL().replace(/^[^,]*,/, "");
  }, svg);
  return PNG.sync.read(Buffer.from(png, "base64"));
}

test("an SVG has real shapes, is the same at every zoom, and looks like the PNG in two renderers", async () => {
  const { page } = window;
  await window.openDesign([{ id: "varied", name: "Varied", width: 600, height: 500, tree: VARIED }], {
    tokens: ":root { --brand: #c2410c }",
  });
  await page.locator("[data-board-label=varied]").click();
  await chooseOption("1x");
  const png = readPng(await exportSelection("Varied"));
  await chooseOption("SVG");
  const svg = readFileSync(await exportSelection("Varied", "SVG"), "utf8");
  await page.keyboard.press("ControlOrMeta+-");
  await page.keyboard.press("ControlOrMeta+-");
  await notice("Exported").waitFor({ state: "detached" });
  const again = readFileSync(await exportSelection("Varied", "SVG", "again.svg"), "utf8");
  await chooseOption("PNG");
  expect(again).toBe(svg);
  expect(svg).not.toContain("foreignObject");
  for (const element of ["<text", "<rect", "<path", "<linearGradient", "<radialGradient", "<clipPath", "<filter"]) {
    expect(svg).toContain(element);
  }
  expect(svg).toMatch(/text-decoration="line-through"[^>]*><tspan[^>]*>\$120/);
  expect(svg.match(/line-through/g)).toHaveLength(1);
  const font = { loadSystemFonts: true, defaultFontFamily: "DejaVu Sans" };
  const rendered = PNG.sync.read(Buffer.from(new Resvg(svg, { font }).render().asPng()));
  expect(shareOfDifferingPixels(rendered, png)).toBeLessThan(0.02);
  expect(shareOfDifferingPixels(await renderInBrowser(svg), png)).toBeLessThan(0.01);
});

test("a PDF is one page of the board's size, with text that can be selected", async () => {
  await openPhone();
  await chooseOption("PDF");
  const file = await exportSelection("Phone", "PDF");
  const pdf = await getDocument({ data: new Uint8Array(readFileSync(file)), verbosity: 0 }).promise;
  const page = await pdf.getPage(1);
  const { items } = await page.getTextContent();
  expect(pdf.numPages).toBe(1);
  // PDF sizes are in points: an inch has 72 points and 96 CSS pixels.
  const [left = 0, bottom = 0, right = 0, top = 0] = page.view;
  expect(right - left).toBeCloseTo(390 * 0.75, 0);
  expect(top - bottom).toBeCloseTo(844 * 0.75, 0);
  expect(items.map((item) => ("str" in item ? item.str : "")).join(" ")).toContain("Hello pictures");
  await pdf.destroy();
  await chooseOption("PNG");
});

test.each(["PNG", "SVG", "PDF"])("an exported %s without a picture names it", async (format) => {
  const files = await openPhone();
  rmSync(files.path("assets/logo.png"));
  await chooseOption(format);
  await exportSelection("Phone", `${format}, without logo.png`, `${format}.file`);
  await chooseOption("PNG");
});

test("an export replaces a file only after a question, and a failed one leaves it as it was", async () => {
  await openPhone();
  await chooseOption("1x");
  const folder = join(window.desktop.home, "Downloads");
  writeFileSync(join(folder, "kept.png"), "old");
  const isUnchanged = () => readFileSync(join(folder, "kept.png"), "utf8") === "old";

  await exportButton("Phone").click();
  await saveAs("kept.png");
  const question = await window.app.dialog();
  const closed = question.waitForEvent("close");
  await question
    .getByRole("button", { name: "Choose another name" })
    .click()
    .catch(() => {}); // The click closes the dialog.
  await closed;
  await saveAs("kept.png");
  const again = await window.app.dialog();
  await again.getByRole("button", { name: "Choose another name" }).waitFor();
  await again.close();
  await exportButton("Phone").waitFor();
  expect(isUnchanged()).toBe(true);

  const before = readdirSync(folder);
  await exportButton("Phone").click();
  await saveAs("missing/new.png");
  await window.page.getByText("Couldn't save new.png: this folder no longer exists").waitFor();
  expect(readdirSync(folder)).toEqual(before);
});

/** Returns a GIF of one pixel that is white for a second, then black for a second. */
function blinkingGif(): string {
  const gifFrame = (color: number) => [
    0x21,
    0xf9,
    4,
    0,
    100,
    0,
    0,
    0,
    0x2c,
    0,
    0,
    0,
    0,
    1,
    0,
    1,
    0,
    0,
    2,
    2,
    color,
    1,
    0,
  ];
  const header = [...Buffer.from("GIF89a"), 1, 0, 1, 0, 0x80, 0, 0, 255, 255, 255, 0, 0, 0];
  const loop = [0x21, 0xff, 11, ...Buffer.from("NETSCAPE2.0"), 3, 1, 0, 0, 0];
  return Buffer.from([...header, ...loop, ...gifFrame(0x44), ...gifFrame(0x4c), 0x3b]).toString("base64");
}

test("a video starts at the first frame, plays smoothly with shaders, has a length and can be sought", async () => {
  const { page } = window;
  const shader: DesignShader = { preset: "waves", colors: ["#ff0000", "#0000ff"], speed: 3, scale: 1, intensity: 1 };
  const tree = {
    type: "frame",
    style: { background: "#ffffff" },
    children: [
      {
        id: "fade",
        type: "frame",
        style: {
          position: "absolute",
          left: "0px",
          top: "0px",
          width: "200px",
          height: "200px",
          background: "#000000",
          animation: "orvane-fade-in 3000ms linear both",
        },
      },
      {
        id: "waves",
        type: "frame",
        shader,
        style: { position: "absolute", left: "200px", top: "0px", width: "200px", height: "200px" },
      },
      {
        id: "tabs",
        type: "frame",
        style: {
          position: "absolute",
          left: "200px",
          top: "150px",
          width: "200px",
          height: "50px",
          background: "#ffffff",
        },
      },
      {
        id: "blink",
        type: "image",
        src: `data:image/gif;base64,${blinkingGif()}`,
        style: { position: "absolute", left: "0px", top: "0px", width: "40px", height: "40px" },
      },
    ],
  } as const;
  await window.openDesign([{ id: "motion", name: "Motion", width: 400, height: 200, tree }]);
  await page.locator("[data-board-label=motion]").click();
  await page.getByRole("radio", { name: "3 s" }).click();
  await page.getByRole("button", { name: "Record Motion" }).click();
  const file = await saveAs();
  await page.getByRole("button", { name: /Recording… [1-9]/ }).waitFor();
  await notice("Exported Motion as a WebM video").waitFor({ timeout: 200_000 });
  const video = await page.evaluate(async (base64) => {
    const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
    const video = document.createElement("video");
    video.muted = true;
    video.src = URL.createObjectURL(new Blob([bytes], { type: "video/webm" }));
    await new Promise((resolve, reject) => {
      video.oncanplaythrough = resolve;
      video.onerror = () => reject(new Error(video.error?.message));
    });
    const canvas = new OffscreenCanvas(400, 200);
    const context = canvas.getContext("2d", { willReadFrequently: true });
    if (!context) throw new Error();
    const frames = [];
    for (let time = 0; time < 3; time += 1 / 30) {
      const sought = new Promise((resolve) => {
        video.onseeked = resolve;
      });
      video.currentTime = time + 0.01;
      await sought;
      context.drawImage(video, 0, 0);
      const left = context.getImageData(100, 100, 1, 1).data[0];
      const right = context.getImageData(300, 5, 1, 1).data[0];
      const isImageWhite = (context.getImageData(20, 20, 1, 1).data[0] ?? 0) > 128;
      frames.push({ left, right, isImageWhite });
    }
    return { duration: video.duration, size: [video.videoWidth, video.videoHeight], frames };
  }, readFileSync(file).toString("base64"));
  expect(video.size).toEqual([400, 200]);
  expect(video.duration).toBeCloseTo(3, 1);
  expect(video.frames[0]?.left).toBeGreaterThan(250);
  expect(video.frames.at(-1)?.left).toBeLessThan(20);
  expect([15, 45, 75].map((index) => video.frames[index]?.isImageWhite)).toEqual([true, false, true]);
  for (const side of ["left", "right"] as const) {
    expect(new Set(video.frames.map((frame) => frame[side])).size).toBeGreaterThan(40);
  }
});

test("far out, boards turn into pictures, which follow edits and are there at once after a restart", async () => {
  const { page } = window;
  const board = (id: string, color: string) => ({ id, name: id, tree: { style: { background: color } } });
  const files = await window.openDesign(["a", "b", "c", "d", "e", "f"].map((id) => board(id, "#ff0000")));
  const picture = (id: string) => page.locator(`[data-design-artboard="${id}"] > img`);
  const colorOf = (id: string) =>
    picture(id).evaluate(async (image: HTMLImageElement) => {
      await image.decode();
      const context = new OffscreenCanvas(1, 1).getContext("2d");
      context?.drawImage(image, 0, 0, 1, 1);
      return [...(context?.getImageData(0, 0, 1, 1).data ?? [])].map((value) => Math.round(value / 16));
    });
  await page.mouse.move(0, 0);
  await expect.poll(() => page.locator("[data-design-artboard] > img").count()).toBe(6);
  expect(await colorOf("b")).toEqual([16, 0, 0, 16]);

  files.writeBoard("b", { id: "root", style: { background: "#0000ff" } });
  await expect.poll(() => colorOf("b").catch(() => undefined)).toEqual([0, 0, 16, 16]);

  const countSnapshots = () => readdirSync(join(window.desktop.data, "design-snapshots")).length;
  const before = countSnapshots();
  await window.openFolder(files.folder);
  await page.mouse.move(0, 0);
  await expect.poll(() => page.locator("[data-design-artboard] > img").count()).toBe(6);
  expect(await colorOf("b")).toEqual([0, 0, 16, 16]);
  expect(countSnapshots()).toBe(before);

  await page.locator("[data-board-label=c]").click();
  await picture("c").waitFor({ state: "detached" });
  await layer(page, "root", "c").waitFor();
});

test("a selection is copied as code, and a whole board from a dialog with a preview", async () => {
  const { page } = window;
  const readClipboard = () => page.evaluate(() => navigator.clipboard.readText());
  await openPhone();
  await layer(page, "title").click();
  await page.getByRole("button", { name: "Choose a code format" }).click();
  await expectHint(page, "Copied as HTML", () => page.getByRole("menuitemradio", { name: "HTML" }).click());
  expect(await readClipboard()).toContain("Hello pictures");
  expect(await readClipboard()).not.toContain("A card with words");

  await layer(page, "title").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Copy whole artboard" }).click();
  const dialog = page.getByRole("dialog", { name: "Copy Phone as code" });
  await dialog.getByText("<!doctype html>").waitFor();
  await expectAccessible(page);
  await page.keyboard.press("ArrowDown");
  await dialog.getByText("export default function Phone").waitFor();
  await expectHint(page, "Copied as React / Next.js", () => page.keyboard.press("Enter"));
  await dialog.waitFor({ state: "detached" });
  expect(await readClipboard()).toContain("A card with words");
});

test("a cancelled video saves nothing, a killed offscreen browser gives an error, and the next export works", async () => {
  const { page } = window;
  const files = await openPhone();
  writeFileSync(join(window.desktop.home, "secret.png"), readFileSync(files.path("assets/logo.png")));
  rmSync(files.path("assets/logo.png"));
  symlinkSync(join(window.desktop.home, "secret.png"), files.path("assets/logo.png"));
  const folder = join(window.desktop.home, "Downloads");
  const before = readdirSync(folder);
  const record = page.getByRole("button", { name: "Record Phone" });
  const cancel = page.getByRole("button", { name: "Cancel", exact: true });

  await record.click();
  await saveAs("video.webm");
  await page.getByRole("button", { name: /Recording… [1-9]/ }).waitFor();
  await cancel.click();
  await notice("Video cancelled, nothing saved").waitFor();

  await record.click();
  await saveAs("video.webm");
  await page.getByRole("button", { name: /Recording… [1-9]/ }).waitFor();
  process.kill(offscreenProcessId(window.desktop.data), "SIGKILL");
  await page.getByText("The offscreen browser has ended. Try again.").waitFor();
  expect(readdirSync(folder)).toEqual(before);

  // The logo is now a symbolic link to a file outside the folder, which must not be followed.
  await chooseOption("2x");
  const board = readPng(await exportSelection("Phone", "PNG", "linked.png"));
  expect([...board.data.subarray((240 * 780 + 100) * 4).subarray(0, 3)]).toEqual([0xfd, 0xf6, 0xe3]);
});

test("pictures have the fonts of the canvas, also while the font service does not respond", async () => {
  const { page, app } = window;
  const tree = {
    style: { background: "#ff0000" },
    children: [text("words", "Words", { "font-family": "var(--serif)" })],
  };
  await window.openDesign([{ id: "serif", name: "Serif", tree }], { tokens: ":root { --serif: Lora, serif; }" });
  await page.waitForFunction(() =>
    [...document.fonts].some((font) => /Lora/.test(font.family) && font.status === "loaded"),
  );
  await page.locator("[data-board-label=serif]").click();
  await chooseOption("1x");
  const usual = readPng(await exportSelection("Serif"));
  await notice("Exported").waitFor({ state: "detached" });
  const { origin } = new URL(/mail: (\S+)\)/.exec(app.output())?.[1] ?? "");
  const setFaults = (faults: object) => fetch(`${origin}/faults`, { method: "POST", body: JSON.stringify(faults) });
  await setFaults({ delay: { "/css2": 600_000 } });
  try {
    await exportButton("Serif").click();
    const file = await saveAs("delayed.png");
    await notice("Exported Serif as PNG").waitFor({ timeout: 120_000 });
    expect(shareOfDifferingPixels(readPng(file), usual)).toBe(0);
    await chooseOption("SVG");
    const svg = readFileSync(await exportSelection("Serif", "SVG"), "utf8");
    expect(svg).toMatch(/@font-face \{ font-family: Lora;[^}]* url\("data:font/);
  } finally {
    await chooseOption("PNG");
    await setFaults({});
  }
});

test("an SVG also contains the web fonts that are installed, which the canvas does not load", async () => {
  const { page } = window;
  const note = (style: DesignStyle) => ({ children: [text("words", "Grüße", style)] });
  const files = await window.openDesign([{ id: "note", name: "Note", tree: note({}) }]);
  await page.evaluate(async () => {
    document.fonts.add(await new FontFace("Caveat", 'local("DejaVu Serif")').load());
  });
  files.writeBoard("note", { id: "root", ...note({ "font-family": "Caveat, cursive", "font-weight": "700" }) });
  await page.locator('[data-node="words"][style*="Caveat"]').waitFor();
  await page.locator("[data-board-label=note]").click();
  await chooseOption("SVG");
  const svg = readFileSync(await exportSelection("Note", "SVG"), "utf8");
  await chooseOption("PNG");
  expect(await page.locator('link[data-design-font="caveat"]').count()).toBe(0);
  const faces = svg.match(/@font-face \{ font-family: Caveat;[^}]*\}/g) ?? [];
  expect(faces.map((face) => /font-weight: (\d+);.* url\("data:font/.exec(face)?.[1])).toEqual(["400", "700"]);
});

test("a picture that is too large is refused at once", async () => {
  const tree = { style: { background: "#ff0000" } };
  await window.openDesign([{ id: "huge", name: "Huge", width: 10_000, height: 10_000, tree }]);
  await window.page.locator("[data-board-label=huge]").click();
  await chooseOption("3x");
  await exportButton("Huge").click();
  await window.page
    .getByText("A picture of 30000 × 30000 pixels is too large. Choose a smaller scale, or PDF.")
    .waitFor();
});
