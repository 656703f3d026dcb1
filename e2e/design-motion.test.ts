import type { Locator, Page } from "playwright-core";
import { build } from "vite";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { SHADER_PRESETS } from "../shared/design/types";
import { ANIMATION_PRESETS } from "../src/design/model/animation-presets";
import type { Point } from "../src/design/model/geometry";
import { newShader, SHADER_PRESET_LOOKS, shadersToFallback } from "../src/design/model/paint/shaders";
import { expectAccessible } from "./accessibility";
import { launchBrowser } from "./browser";
import { type DesignWindow, startDesignWindow } from "./design";
import { boxOf, centerOn, drag, frame, layer, placed, pointOnBoard, zoomOf } from "./design-canvas";
import { panelSection, savedLayer } from "./design-panel";

let designWindow: DesignWindow;
let page: Page;
beforeAll(async () => {
  designWindow = await startDesignWindow();
  page = designWindow.page;
});
afterAll(() => designWindow?.stop());

const openCard = () =>
  designWindow.openDesign([{ id: "home", tree: { children: [frame("card", placed(50, 50, 200, 120))] } }]);
const canvases = () => page.locator("[data-design-artboard] canvas");

async function expectMoving(element: Locator): Promise<void> {
  const pictures = new Set<string>();
  await expect.poll(async () => pictures.add((await element.screenshot()).toString("base64")).size).toBeGreaterThan(2);
}

test("each shader moves, and one that lost its context shows its still gradient", async () => {
  const files = await openCard();
  await layer(page, "card").click();
  const shader = panelSection(page, "Shader");
  await shader.click("Add a shader fill");
  for (const preset of SHADER_PRESETS) {
    await shader.click(SHADER_PRESET_LOOKS[preset].label);
    await expectMoving(layer(page, "card"));
  }
  await shader.click("Remove the last color");
  await shader.region.getByLabel("Speed").fill("2");
  await expect
    .poll(() => savedLayer(files, "card")?.shader)
    .toMatchObject({ preset: "noise", speed: 2, colors: ["#1e1b4b", "#7c3aed", "#e8407f"] });
  await page.keyboard.press("ControlOrMeta+z"); // The slider still has the focus.
  await expect.poll(() => savedLayer(files, "card")?.shader?.speed).toBe(1);
  await expectAccessible(page);

  await canvases().evaluate((canvas: HTMLCanvasElement) =>
    canvas.getContext("webgl")?.getExtension("WEBGL_lose_context")?.loseContext(),
  );
  await expect.poll(() => canvases().count()).toBe(0);
  expect(await layer(page, "card").locator("span").getAttribute("style")).toContain("linear-gradient(135deg");
});

test("of 30 shaders only a dozen hold a context, and none does off screen", async () => {
  const children = Array.from({ length: 30 }, (_, index) => ({
    ...frame(`tile-${index}`, placed(index * 25, 0, 20, 20)),
    shader: newShader("waves"),
  }));
  await designWindow.openDesign([{ id: "home", tree: { children } }]);
  await expect.poll(() => canvases().count()).toBe(12);
  const { x, y } = await centerOn(page.getByLabel("Design canvas"));
  await page.mouse.move(x, y);
  await page.mouse.wheel(0, 400);
  await expect.poll(() => canvases().count()).toBe(0);
  expect(await layer(page, "tile-0").count()).toBe(1);
  await page.mouse.wheel(0, -400);
  await expect.poll(() => canvases().count()).toBe(12);
});

test("each animation plays and replays, and keeps the layer's own opacity and place", async () => {
  const style = { ...placed(150, 50, 200, 120), opacity: "0.5", translate: "-50%" };
  const faded = { ...placed(400, 50, 200, 120), opacity: "0", animation: "orvane-fade-in 50ms both" };
  const files = await designWindow.openDesign([
    { id: "home", tree: { children: [frame("card", style), frame("faded", faded)] } },
  ]);
  await expect.poll(() => layer(page, "faded").evaluate((faded) => getComputedStyle(faded).opacity)).toBe("1");
  const before = await boxOf(layer(page, "card"));
  await layer(page, "card").click();
  const animation = panelSection(page, "Animation");
  const runningAnimations = () =>
    layer(page, "card").evaluate((card) =>
      card.getAnimations().map((played) => played instanceof CSSAnimation && played.animationName),
    );
  await animation.click("Add an animation");
  await animation.fillField("Delay in milliseconds", "200");
  for (const { id, label } of ANIMATION_PRESETS) {
    await animation.click(label);
    await expect.poll(runningAnimations).toEqual([`orvane-${id}`]);
    const lookAfterOneRun = await layer(page, "card").evaluate((card) => {
      const [played] = card.getAnimations();
      const { delay = 0, duration } = played?.effect?.getComputedTiming() ?? {};
      if (played) played.currentTime = delay + Number(duration);
      return [getComputedStyle(card).opacity, Math.round(card.getBoundingClientRect().x)];
    });
    expect(lookAfterOneRun).toEqual(["0.5", Math.round(before.x)]);
  }
  await expect.poll(() => savedLayer(files, "card")?.style.animation).toBe("orvane-spin 2000ms linear 200ms infinite");
  await expectAccessible(page);

  await animation.click("Loop", "switch");
  await animation.fillField("Time in milliseconds", "60000");
  const played = await layer(page, "card").evaluateHandle((card) => card.getAnimations()[0]);
  await played.evaluate((current) => current?.finish());
  await animation.click("Replay");
  await expect.poll(() => played.evaluate((current) => current?.playState)).toBe("running");
});

test("a moving layer keeps its handles and points in place, and snaps as if it did not move", async () => {
  const spinning = { ...placed(100, 100, 200, 100), animation: "orvane-spin 2s linear infinite" };
  const triangle = {
    id: "triangle",
    name: "triangle",
    type: "vector" as const,
    viewBox: "0 0 100 100",
    paths: [{ d: "M50 0L100 100L0 100Z" }],
    style: { width: "100px", height: "100px" },
  };
  const spinner = frame("spinner", { ...spinning, left: "500px", width: "100px" }, [triangle]);
  const card = frame("card", { ...spinning, display: "flex", padding: "20px" });
  // Paused where the animation raises the layer by 10 px.
  const raised = { ...placed(650, 400, 100, 100), animation: "orvane-float 2s -1s infinite paused" };
  const files = await designWindow.openDesign([
    { id: "home", tree: { children: [card, spinner, frame("raised", raised)] } },
  ]);
  const zoom = await zoomOf(page);
  const dragBy = async (from: Point) => drag(page, from, { x: 40 * zoom, y: 40 * zoom }, { keys: ["Control"] });
  await page.getByRole("treeitem", { name: "card" }).click();
  await dragBy(await pointOnBoard(page, 300, 200));
  await expect.poll(() => savedLayer(files, "card")?.style).toMatchObject({ width: "240px", height: "140px" });
  await dragBy(await centerOn(page.locator('[data-spacing-handle="top"]')));
  await expect.poll(() => savedLayer(files, "card")?.style.padding).toBe("60px 20px 20px");

  await page.getByRole("treeitem", { name: "triangle" }).click();
  await page.keyboard.press("Enter");
  await dragBy(await pointOnBoard(page, 550, 100));
  await expect.poll(() => savedLayer(files, "triangle")?.paths?.[0]?.d).toBe("M90 40 L100 100 L0 100 Z");

  // 2 px above the tops of the other layers, to which it snaps.
  await page.keyboard.press("Enter");
  await drag(page, await pointOnBoard(page, 700, 440), { x: 0, y: -302 * zoom });
  await expect.poll(() => savedLayer(files, "raised")?.style.top).toBe("100px");
});

test("the paint script of the minified build animates a page of its own", async () => {
  const built = await build({
    configFile: false,
    logLevel: "silent",
    resolve: { tsconfigPaths: true },
    build: {
      write: false,
      target: "es2023",
      lib: { entry: "src/design/canvas/shader/shader-paint-script.ts", formats: ["iife"], name: "built" },
    },
  });
  const [bundle] = [built].flat();
  const code = bundle && "output" in bundle ? bundle.output[0].code : "";
  expect(code).not.toContain("function paintShader");
  const shaders: ReturnType<typeof newShader>[] = [];
  const [still] = shadersToFallback(
    [{ id: "a", type: "frame", name: "A", style: { height: "90px" }, shader: newShader("mesh") }],
    shaders,
  );
  const script: string = new Function("shaders", `${code}; return built.shaderPaintScript(shaders)`)(shaders);
  const css = Object.entries(still?.style ?? {}).map(([name, value]) => `${name}:${value}`);

  const browser = await launchBrowser();
  onTestFinished(() => browser.close());
  const exported = await browser.newPage();
  await exported.setContent(`<div style="${css.join(";")}"></div><p style="--orvane-shader:7"></p>${script}`);
  await expectMoving(exported.locator("div"));
  expect(await exported.locator("canvas").count()).toBe(1);
  const pictureAt = async (seconds: number) => {
    await exported.evaluate(`__orvaneShowTime(${seconds})`);
    return (await exported.locator("div").screenshot()).toString("base64");
  };
  const first = await pictureAt(0);
  expect(await pictureAt(2)).not.toBe(first);
  expect(await pictureAt(0)).toBe(first);
});
