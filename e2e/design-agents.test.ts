import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { Client } from "@modelcontextprotocol/sdk/client/index.js";
import { StreamableHTTPClientTransport } from "@modelcontextprotocol/sdk/client/streamableHttp.js";
import pixelmatch from "pixelmatch";
import type { Page } from "playwright-core";
import { PNG } from "pngjs";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { growBox } from "../src/design/model/geometry";
import { expectAccessible } from "./accessibility";
import { type BoardFixture, type DesignFiles, type DesignWindow, startDesignWindow } from "./design";
import { boxOf, centerOn, drag, frame, layer, placed, showAtZoom } from "./design-canvas";

let window: DesignWindow;
let page: Page;

beforeAll(async () => {
  window = await startDesignWindow();
  page = window.page;
});
afterAll(() => window?.stop());

const canvasFile = ({ folder }: DesignFiles, name: string) => join(folder, ".orvane/canvas/design", name);

const rotatedFrame = (id: string, left: number, top: number, angle: number, color: string) =>
  frame(id, { ...placed(left, top, 120, 60), transform: `rotate(${angle}deg)`, "background-color": color });

const LOOKS: readonly BoardFixture[] = [
  {
    id: "texts",
    tree: {
      style: { display: "flex", "flex-direction": "column", gap: "6px", padding: "12px", "font-family": "Lora" },
      children: [
        {
          id: "lines",
          tag: "h1",
          text: "Two lines\nof a heading",
          style: { "font-size": "28px", "font-weight": "700" },
        },
        {
          id: "list",
          tag: "ul",
          text: "One\nTwo",
          style: { "list-style-type": "disc", "padding-inline-start": "1.5em" },
        },
        { id: "spaced", text: "Above\nBelow", style: { "--paragraph-spacing": "9px", "font-family": "Roboto Mono" } },
        { id: "runs", spans: [{ text: "plain " }, { text: "bold", style: { "font-weight": "700", color: "#c00" } }] },
        { id: "press", tag: "button", text: "Press", style: { padding: "6px 12px", "background-color": "var(--ink)" } },
      ],
    },
  },
  {
    id: "dark",
    mode: "dark",
    tree: {
      style: { "background-color": "var(--paper)", color: "var(--ink)" },
      children: [
        { id: "word", text: "In the dark", style: { "font-size": "30px" } },
        {
          id: "light",
          mode: "default",
          style: { "background-color": "var(--paper)", color: "var(--ink)", height: "50%" },
          children: [{ id: "note", text: "In the light" }],
        },
      ],
    },
  },
  {
    id: "masks",
    tree: {
      children: [
        { id: "picture", type: "image", src: "assets/dots.png", style: placed(10, 200, 60, 60) },
        {
          id: "circle",
          type: "frame",
          mask: true,
          style: { ...placed(60, 40, 140, 140), "border-radius": "50%" },
          children: [],
        },
        rotatedFrame("first", 40, 60, 30, "#d33"),
        rotatedFrame("second", 130, 120, -45, "#36c"),
        {
          id: "star",
          type: "vector",
          mask: true,
          viewBox: "0 0 10 10",
          style: { ...placed(220, 60, 120, 120), transform: "rotate(20deg)" },
          paths: [{ d: "M5 0L10 10L0 10Z", fill: "#000" }],
        },
        rotatedFrame("third", 210, 100, 15, "#2a5"),
        {
          id: "right",
          type: "frame",
          style: {
            position: "absolute",
            right: "40px",
            top: "120px",
            width: "90px",
            height: "90px",
            "background-color": "#fa0",
          },
          children: [],
        },
      ],
    },
  },
];

const openClient = async (address: string, key: string) => {
  const client = new Client({ name: "test", version: "1" });
  const requestInit = { headers: { Authorization: `Bearer ${key}` } };
  await client.connect(new StreamableHTTPClientTransport(new URL(address), { requestInit }));
  return client;
};

/** Calls a tool. Returns the text blocks of its result, and whether it contains an image. */
async function callTool(client: Client, name: string, input = {}) {
  const { content } = await client.callTool({ name, arguments: input });
  const blocks = content as { type: string; text?: string }[];
  return {
    text: blocks.map(({ text = "" }) => text).join("\n"),
    hasPicture: blocks.some(({ type }) => type === "image"),
  };
}

/** Views a board. Repeats the call as long as the tool reports that the board has not been rendered yet. */
async function viewBoard(client: Client, board: string) {
  return vi.waitFor(
    async () => {
      const view = await callTool(client, "canvas_view", { board });
      expect(view.text).not.toContain("try again in a moment");
      return view;
    },
    { timeout: 90_000 },
  );
}

test("the previews look like the canvas", async () => {
  const boards = LOOKS.map((board, index) => ({ ...board, x: index * 500, y: 0, width: 400, height: 300 }));
  const files = window.newFolder();
  const dots = new PNG({ width: 2, height: 2 });
  dots.data.fill(255).writeUInt32BE(0xff0000ff, 4);
  files.write("assets/keep", "");
  writeFileSync(files.path("assets/dots.png"), PNG.sync.write(dots));
  files.write(
    "tokens.css",
    ':root { --ink: #123456; --paper: #fff; } [data-mode="dark"] { --ink: #fed; --paper: #222; }',
  );
  files.writeDesign(boards);
  await window.openFolder(files.folder);

  for (const { id } of boards) {
    const board = page.locator(`[data-design-artboard="${id}"]`);
    await page.getByRole("treeitem", { name: id, exact: true }).click();
    await page.keyboard.press("Escape");
    await showAtZoom(page, board, 1);
    const { x, y } = await boxOf(board);
    await page.mouse.wheel(x - Math.round(x), y - Math.round(y));
    await page.mouse.move(5, 5);
    await page.evaluate(() => document.fonts.ready);
    const canvas = PNG.sync.read(await board.screenshot({ animations: "disabled" }));
    const previewFile = canvasFile(files, `previews/${id}.png`);
    await expect.poll(() => existsSync(previewFile)).toBe(true);
    const preview = PNG.sync.read(readFileSync(previewFile));
    expect([preview.width, preview.height]).toEqual([400, 300]);
    const differing = pixelmatch(canvas.data, preview.data, undefined, 400, 300, { threshold: 0.2 });
    expect(differing, id).toBeLessThan(60); // The two browsers may smooth edges differently.
  }
});

test("an agent lists the boards with their problems, and sees an edit right after it was made", async () => {
  const cutOff = {
    id: "long",
    text: "Words that do not fit",
    style: { ...placed(10, 10, 40, 10), overflow: "hidden" },
  };
  const broken = { id: "gone", type: "image", src: "assets/gone.png", style: placed(60, 60, 50, 50) } as const;
  const files = await window.openDesign([
    { id: "home", name: "Home", tree: { children: [cutOff, broken, { id: "title", text: "Before" }] } },
    ...Array.from({ length: 60 }, (_, index) => ({
      id: `board-${index}`,
      y: 1000,
      tree: { children: [{ text: "Other" }] },
    })),
  ]);
  const connection = await page.evaluate((folder) => globalThis.vyr?.design?.toolsConnection?.(folder), files.folder);
  const client = await openClient(connection?.url ?? "", connection?.key ?? "");
  files.writeBoard("home", { id: "root", children: [cutOff, broken, { id: "title", text: "After" }] });
  const view = await viewBoard(client, "home");
  expect(view.text).toContain('"After" 16px 400 #000000 Inter');
  expect(view.hasPicture).toBe(true);
  const { text } = await callTool(client, "canvas_list");
  expect(text).toContain('long: text "Words that do not fit" is cut off; gone: image did not load');
  await client.close();
});

test("the settings hand out an address and a key that last until they are reset", async () => {
  const own = await startDesignWindow();
  onTestFinished(own.stop);
  await own.openDesign([{ id: "home", tree: { children: [{ text: "Hello" }] } }]);
  const copied = await copyConnection(own.page);
  const client = await openClient(copied.url, copied.key);
  await viewBoard(client, "home");
  expect((await callTool(client, "canvas_list")).text).toContain("no problems found");
  expect(await own.page.getByRole("dialog").textContent()).not.toContain(copied.key);
  await expectAccessible(own.page);

  own.app.quit();
  await own.app.ended;
  const restarted = await own.desktop.start();
  const restartedPage = await restarted.page(); // The window shows the sign-in, so the design has not been opened yet.
  const isListening = () =>
    fetch(copied.url).then(
      () => true,
      () => false,
    );
  await expect.poll(isListening).toBe(true);
  const again = await openClient(copied.url, copied.key);
  expect((await viewBoard(again, "home")).text).toContain('"Hello"');
  expect(restarted.output()).not.toContain(copied.key);

  await restartedPage.locator("[data-design-artboard]").waitFor();
  const settings = restartedPage.getByRole("dialog", { name: "Design settings" });
  expect(await copyConnection(restartedPage)).toEqual(copied);
  await settings.getByRole("button", { name: "Reset key" }).click();
  await settings.getByText("stops seeing the canvas").waitFor();
  await settings.getByRole("button", { name: "Reset key" }).click();
  await expect
    .poll(() =>
      fetch(copied.url, { method: "POST", headers: { Authorization: `Bearer ${copied.key}` }, body: "{}" }).then(
        ({ status }) => status,
      ),
    )
    .toBe(404);
});

/** Copies the configuration for an MCP client from the design settings, and leaves them open. */
async function copyConnection(shown: Page): Promise<{ url: string; key: string }> {
  await shown.evaluate(() => {
    navigator.clipboard.writeText = async (text) => {
      document.body.dataset.copied = text;
    };
  });
  await shown.getByRole("button", { name: "Design settings" }).click();
  await shown.getByRole("button", { name: "Connect another agent" }).click();
  await shown.getByRole("button", { name: "Copy for Cursor" }).click();
  const copied = await shown.waitForFunction(() => document.body.dataset.copied);
  const server = JSON.parse((await copied.jsonValue()) ?? "").mcpServers["orvane-design"];
  return { url: server.url, key: server.headers.Authorization.replace("Bearer ", "") };
}

test("Design turns light while the app stays dark, with its menus and dialogs, and the boards look the same", async () => {
  await window.openDesign([
    { id: "home", tree: { style: { color: "#123" }, children: [{ id: "title", text: "Hello" }] } },
  ]);
  const board = page.locator('[data-design-artboard="home"]');
  // Exclude the edges, which blend with the canvas behind the board.
  const boardScreenshot = async () => page.screenshot({ clip: growBox(await boxOf(board), -4) });
  const DESIGN = "main:has([data-design-canvas])";
  const backgroundOf = (selector: string) =>
    page
      .locator(selector)
      .first()
      .evaluate((element) => getComputedStyle(element).backgroundColor);
  await page.mouse.move(5, 400);
  let previous = await boardScreenshot();
  const isDrawn = async () => {
    const next = await boardScreenshot();
    const isSame = next.equals(previous);
    previous = next;
    return isSame;
  };
  await expect.poll(isDrawn, { interval: 500 }).toBe(true);
  const before = {
    board: previous,
    app: await backgroundOf("body"),
    design: await backgroundOf(DESIGN),
  };
  await page.getByRole("button", { name: "Light (Design only)" }).click();
  await page.getByRole("button", { name: "Dark (Design only)" }).waitFor();
  await page.mouse.move(5, 400);
  await expect.poll(() => backgroundOf(DESIGN)).not.toBe(before.design);
  expect(await backgroundOf("body")).toBe(before.app);
  await expect.poll(async () => (await boardScreenshot()).equals(before.board)).toBe(true);

  await page.getByRole("button", { name: "Design settings" }).click();
  await expectAccessible(page);
  const dialog = page.getByRole("dialog", { name: "Design settings" });
  await dialog.getByRole("button", { name: "Match Orvane" }).click();
  await page.keyboard.press("Escape");
  await expect.poll(() => backgroundOf(DESIGN)).toBe(before.design);
});

test("an agent's edit of a page joins a drag on that board", async () => {
  const card = frame("card", placed(50, 50, 200, 100));
  const files = await window.openDesign([
    { id: "home", tree: { children: [{ id: "title", text: "Hello world" }, card] } },
  ]);
  const file = canvasFile(files, "home.html");
  await expect.poll(() => existsSync(file)).toBe(true);
  const at = await centerOn(layer(page, "card"));
  const keepDragging = () => page.mouse.move(at.x + 20 + (Date.now() % 9), at.y + 30);
  const beforeRelease = async () => {
    writeFileSync(file, readFileSync(file, "utf8").replace("world", "there"));
    await expect.poll(() => keepDragging().then(() => layer(page, "title").textContent())).toBe("Hello there");
    await page.mouse.move(at.x + 40, at.y);
  };
  await drag(page, at, { x: 20, y: 30 }, { beforeRelease });
  const left = await layer(page, "card").evaluate((element) => element.style.left);
  expect(left).not.toBe("50px");
  await expect
    .poll(() => files.readBoard("home").children)
    .toMatchObject([{ text: "Hello there" }, { style: { left, top: "50px" } }]);
});

test("an agent's edit of a page shows in the editor, and a new page becomes a board", async () => {
  const files = await window.openDesign([{ id: "home", tree: { children: [{ id: "title", text: "Hello world" }] } }]);
  const file = canvasFile(files, "home.html");
  await expect.poll(() => existsSync(file)).toBe(true);
  writeFileSync(file, readFileSync(file, "utf8").replace("world", "there"));
  await layer(page, "title").getByText("Hello there").waitFor();
  writeFileSync(canvasFile(files, "pricing.html"), "<body><script>for (;;);</script><h1>Prices</h1></body>");
  await layer(page, "root", "pricing").getByText("Prices").waitFor();
  await expect.poll(() => existsSync(canvasFile(files, "previews/pricing.png"))).toBe(true);

  await page.getByRole("treeitem", { name: "pricing" }).click();
  await page.keyboard.press("Delete");
  await expect.poll(() => existsSync(canvasFile(files, "pricing.html"))).toBe(false);
  await expect.poll(() => existsSync(canvasFile(files, "previews/pricing.png"))).toBe(false);
  await window.openFolder(files.folder);
  expect(files.readManifest().pages[0]?.artboards).toHaveLength(1);
});
