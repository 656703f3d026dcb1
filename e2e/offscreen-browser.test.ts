import { existsSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { PNG } from "pngjs";
import { afterAll, expect, test } from "vitest";
import { findBrowser } from "../scripts/browser.mjs";
import { BoardSnapshots } from "../shell/design/capture/board-snapshots";
import { captureDesignPage } from "../shell/design/capture/capture-design-page";
import { SnapshotCache } from "../shell/design/capture/snapshot-cache";
import { createDesignStore } from "../shell/design/design-store";
import { OffscreenBrowser } from "../shell/host/offscreen/offscreen-browser";
import { offscreenProcessId } from "./offscreen-process";

const folder = mkdtempSync(join(tmpdir(), "orvane-offscreen-"));
const offscreen = new OffscreenBrowser({ program: findBrowser() ?? "chromium", folder: join(folder, "offscreen") });
afterAll(async () => {
  await offscreen.close();
  expect(existsSync(join(folder, "offscreen"))).toBe(false);
  rmSync(folder, { recursive: true });
});

test("captures a file and a text at their size and scale", async () => {
  const file = join(folder, "page.html");
  writeFileSync(file, `<body style="margin: 0; background: rgb(0, 0, 255)">`);
  const page = await offscreen.openPage({ width: 40, height: 30, scale: 2 });
  await page.load({ file });
  expect(colorAt(await page.capture({ format: "png" }), 79, 59)).toEqual([0, 0, 255, 255]);

  await page.makeTransparent();
  await page.load({ html: `<body style="margin: 0"><div style="width: 20px; height: 30px; background: red">` });
  const half = await page.capture({ format: "png" });
  expect([colorAt(half, 39, 59), colorAt(half, 40, 59)]).toEqual([
    [255, 0, 0, 255],
    [0, 0, 0, 0],
  ]);
  await page.close();
});

test("a design page gives a picture and the description of its layers, and shows no other file", async () => {
  const file = join(folder, "board.html");
  const appears = "@keyframes appear { from { opacity: 0 } } p { animation: appear 20s; background: lime; margin: 0 }";
  writeFileSync(join(folder, "secret.html"), `<body style="background: red">`);
  writeFileSync(file, `<meta http-equiv="refresh" content="0; url=secret.html">`);
  const html = `<style>${appears}</style><body style="margin: 0"><p>Hello<iframe src="secret.html" style="position: fixed; inset: 0; border: 0">`;
  const size = { width: 50, height: 10 };
  const capture = await captureDesignPage(offscreen, { file, html, ...size, measureScript: "document.body.innerText" });
  expect(capture.layout).toBe("Hello");
  expect(colorAt(Buffer.from(capture.png), 49, 5)).toEqual([0, 255, 0, 255]);
});

test("a board's picture is cached only if it shows all web images", async () => {
  const designs = createDesignStore({ userDataDir: folder });
  await designs.adopt(folder);
  const snapshots = new BoardSnapshots({ designs, offscreen, cache: new SnapshotCache(join(folder, "snapshots")) });
  const boards = { aaaaaaaaaaaaaaaa: `<img src="https://127.0.0.1:1/photo.png">`, bbbbbbbbbbbbbbbb: "Hello" };
  for (const [key, html] of Object.entries(boards)) {
    expect(await snapshots.render({ folder, html, width: 10, height: 10, key })).toMatch(/^data:image/);
  }
  expect(Object.keys(await snapshots.cached(folder, Object.keys(boards)))).toEqual(["bbbbbbbbbbbbbbbb"]);
});

test("a page that hangs in a script, a dialog or a style sheet is still rendered, and can show another text", async () => {
  const silent = createServer(() => {}).listen(0, "127.0.0.1");
  await new Promise((resolve) => silent.once("listening", resolve));
  const address = `http://127.0.0.1:${(silent.address() as AddressInfo).port}/fonts.css`;
  const draw = async (head: string) => {
    const page = await offscreen.openPage({ width: 10, height: 10 });
    await page.load({ html: `${head}<body style="background: red">` });
    const color = colorAt(await page.capture({ format: "png" }), 5, 5);
    await page.close();
    return color;
  };
  const replaceHanging = async () => {
    const page = await offscreen.openPage({ width: 10, height: 10 });
    await page.replaceContent(`<body style="background: red"><link rel="stylesheet" href="${address}"><p>`);
    await page.replaceContent(`<body style="background: blue">`);
    const color = colorAt(await page.capture({ format: "png" }), 5, 5);
    await page.close();
    return color;
  };
  const heads = [
    `<script>for (;;);</script>`,
    `<script>alert(1)</script>`,
    `<link rel="stylesheet" href="${address}">`,
  ];
  expect(await Promise.all([...heads.map(draw), replaceHanging()])).toEqual([
    [255, 0, 0, 255],
    [255, 0, 0, 255],
    [255, 0, 0, 255],
    [0, 0, 255, 255],
  ]);
  silent.close();
  silent.closeAllConnections();
});

test("after the browser is killed, the open page fails and the next one works", async () => {
  const page = await offscreen.openPage({ width: 10, height: 10 });
  const working = page.run("new Promise(() => {})");
  process.kill(offscreenProcessId(folder), "SIGKILL");
  await expect(working).rejects.toThrow("The offscreen browser has ended");
  await page.close();

  const next = await offscreen.openPage({ width: 10, height: 10 });
  expect(await next.run("1 + 1")).toBe(2);
  await next.close();
});

function colorAt(png: Buffer, x: number, y: number): number[] {
  const { width, data } = PNG.sync.read(png);
  return [...data.subarray((y * width + x) * 4, (y * width + x) * 4 + 4)];
}
