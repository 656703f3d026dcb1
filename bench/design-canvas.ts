import type { Page } from "playwright-core";
import { type BoardFixture, type DesignWindow, startDesignWindow } from "../e2e/design";
import { centerOn, layer, showAtZoom } from "../e2e/design-canvas";
import { type Benchmark, median } from "./benchmark";
import { generatedBoard, largeDesign } from "./large-design";
import { startWorkClock } from "./work-clock";

const MOVES = 120;
const PAN_ZOOM = 0.3;
const PAN_STEP_PX = 12;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a pointer move that drags a layer on the board of 5,000 in the large design against one on a board of 50",
    limit: 2,
    measure: () =>
      withWindow(async (window) => {
        const large = await timeDrag(window, largeDesign(), "huge");
        return large / (await timeDrag(window, [generatedBoard("small", 50)], "small"));
      }),
  },
  {
    name: "a step of dragging the Radius label for a layer on the board of 5,000 against one on a board of 50",
    limit: 2,
    measure: () =>
      withWindow(async (window) => {
        const large = await timeRadiusDrag(window, largeDesign(), "huge");
        return large / (await timeRadiusDrag(window, [generatedBoard("small", 50)], "small"));
      }),
  },
  {
    name: "panning among 200 boards against a page with only those in view (fails if a layer renders again)",
    limit: 1.2,
    measure: () =>
      withWindow(async (window) => {
        const boards = largeDesign();
        const large = await timePan(window, boards);
        const seen = boards.filter(({ id }) => large.seenBoards.has(id));
        const small = await timePan(window, seen);
        return large.hasRendered ? Number.POSITIVE_INFINITY : large.time / small.time;
      }),
  },
  {
    name: "a key press in a text on the board of 5,000 against one on a board of 50 (fails if a layer renders again)",
    limit: 1.2,
    measure: () =>
      withWindow(async (window) => {
        const large = await timeTyping(window, largeDesign(), "huge");
        const small = await timeTyping(window, [generatedBoard("small", 50)], "small");
        return large.hasRendered ? Number.POSITIVE_INFINITY : large.time / small.time;
      }),
  },
  ...(["scrolling", "selecting"] as const).map((action) => ({
    name: `a step of ${action} in the layer tree with 5,000 layers against 100`,
    limit: 1.5,
    measure: () =>
      withWindow(async (window) => (await timeTree(window, 5000, action)) / (await timeTree(window, 100, action))),
  })),
  {
    name: "the share of the first load's scripts that hold code of design mode",
    limit: 0,
    measure: () =>
      withWindow(async ({ page }) => {
        const scripts: Promise<string>[] = [];
        page.on("response", (response) => response.url().endsWith(".js") && scripts.push(response.text()));
        await page.reload();
        await page.getByRole("textbox", { name: /^Message / }).waitFor();
        const texts = await Promise.all(scripts);
        return texts.filter((text) => /data-design-artboard|artboards/.test(text)).length / texts.length;
      }),
  },
];

export async function withWindow(measure: (window: DesignWindow) => Promise<number>): Promise<number> {
  const window = await startDesignWindow();
  try {
    return await measure(window);
  } finally {
    await window.stop();
  }
}

/** Opens a design and shows one of its boards at a zoom, with every nearby board mounted. */
async function showBoard({ page, openDesign }: DesignWindow, boards: BoardFixture[], id: string, zoom: number) {
  await openDesign(boards);
  // Zoom in immediately: the initial view shows the whole page, and mounting all of its boards takes long.
  await page.keyboard.press("Control+0");
  await clickBoardRow(page, id);
  await showAtZoom(page, page.locator(`[data-design-artboard="${id}"]`), zoom);
  await page.keyboard.press("Escape");
  await page.waitForFunction(() => !document.querySelector("[data-design-artboard]:empty"));
}

/**
 * Clicks a board in the layer tree. First enters a search without matches, which leaves only the boards, because the
 * tree mounts only visible rows.
 */
async function clickBoardRow(page: Page, name: string): Promise<void> {
  const search = page.getByRole("button", { name: "Find a layer" });
  const row = page.getByRole("treeitem", { name, exact: true });
  await search.click();
  await page.keyboard.insertText("no such layer");
  await page.getByRole("tree").hover();
  for (let turns = 0; turns < 200 && (await row.count()) === 0; turns++) {
    await page.mouse.wheel(0, 200);
    await page.evaluate(() => new Promise(requestAnimationFrame));
  }
  await row.click();
  await search.click();
}

/** Returns the median script time of a pointer move while dragging a layer. */
async function timeDrag(window: DesignWindow, boards: BoardFixture[], id: string): Promise<number> {
  const { page } = window;
  await showBoard(window, boards, id, 0.5);
  const { x, y } = await centerOn(layer(page, "loose", id));
  const clock = await startWorkClock(page, "threadTicks", "ScriptDuration");
  await page.mouse.move(x, y);
  await page.mouse.down();
  const time = await medianTime(page, clock, (step) => page.mouse.move(x + 10 + step, y + (step % 20)));
  await page.mouse.up();
  if ((await centerOn(layer(page, "loose", id))).x < x + MOVES) throw new Error("The layer did not follow the drag");
  return time;
}

/** Returns the median script time of a pointer move while dragging the Radius label. */
async function timeRadiusDrag(window: DesignWindow, boards: BoardFixture[], id: string): Promise<number> {
  const { page } = window;
  await showBoard(window, boards, id, 0.5);
  await layer(page, "loose", id).click();
  const label = page.getByLabel("Properties").getByText("Radius");
  await label.hover();
  const { x, y } = await centerOn(label);
  const clock = await startWorkClock(page, "threadTicks", "ScriptDuration");
  await page.mouse.down();
  const time = await medianTime(page, clock, (step) => page.mouse.move(x + 1 + step, y));
  await page.mouse.up();
  const radius = await layer(page, "loose", id).evaluate((element) => Number.parseFloat(element.style.borderRadius));
  if (Math.round(radius) !== MOVES) throw new Error("The radius did not follow the drag");
  return time;
}

/**
 * Pans back and forth in the middle of the page. Returns the median work time of a wheel event, the boards that were in
 * view, and whether any layer was rendered.
 */
async function timePan(window: DesignWindow, boards: BoardFixture[]) {
  const { page } = window;
  await showBoard(window, boards, "board-110", PAN_ZOOM);
  const hasRendered = await watchRenders(page);
  const seenBoards = new Set(await boardsInView(page));
  const clock = await startWorkClock(page, "threadTicks");
  const time = await medianTime(page, clock, (step) => page.mouse.wheel(PAN_STEP_PX * (step % 20 < 10 ? 1 : -1), 0));
  return { time, seenBoards, hasRendered: await hasRendered() };
}

/** Returns the median script time of a key press while editing text on the canvas. */
async function timeTyping(window: DesignWindow, boards: BoardFixture[], id: string) {
  const { page } = window;
  await showBoard(window, boards, id, 0.5);
  const text = layer(page, "card-0-5-detail", id);
  await text.click();
  await page.keyboard.press("Enter");
  await page.keyboard.press("End");
  const hasRendered = await watchRenders(page);
  const clock = await startWorkClock(page, "threadTicks", "ScriptDuration");
  const time = await medianTime(page, clock, (step) => page.keyboard.press(step % 6 === 0 ? "Space" : "a"));
  if ((await text.textContent())?.length !== "A line of detail".length + MOVES)
    throw new Error("Key presses were lost");
  return { time, hasRendered: await hasRendered() };
}

/** Returns the median script time of a wheel event or an arrow key in the middle of the layer tree. */
async function timeTree({ page, openDesign }: DesignWindow, layerCount: number, action: "scrolling" | "selecting") {
  await openDesign([generatedBoard("board", layerCount)]);
  const tree = page.getByRole("tree");
  await tree.evaluate((element) => element.scrollTo(0, (element.scrollHeight - element.clientHeight) / 2));
  await page.evaluate(() => new Promise(requestAnimationFrame));
  await tree.click();
  const clock = await startWorkClock(page, "threadTicks", "ScriptDuration");
  return medianTime(page, clock, async (step) => {
    const isDown = step % 20 < 10;
    if (action === "selecting") await page.keyboard.press(isDown ? "ArrowDown" : "ArrowUp");
    else await page.mouse.wheel(0, isDown ? 52 : -52);
    await page.evaluate(() => new Promise(requestAnimationFrame));
  });
}

/** Returns a function that reports whether any layer was rendered since this call. */
async function watchRenders(page: Page): Promise<() => Promise<boolean>> {
  // React replaces the props object on an element whenever it renders that element again.
  const hasRendered = await page.evaluateHandle(() => {
    const propsOf = (element: Element) => Object.entries(element).find(([key]) => key.startsWith("__reactProps"))?.[1];
    const before = [...document.querySelectorAll("[data-node]")].map((element) => ({
      element,
      props: propsOf(element),
    }));
    return () => before.some(({ element, props }) => element.isConnected && (!props || propsOf(element) !== props));
  });
  return () => hasRendered.evaluate((check) => check());
}

/** Returns the boards that are visible at some point during the pan. */
function boardsInView(page: Page): Promise<(string | null)[]> {
  return page.getByLabel("Design canvas").evaluate((canvas, reach) => {
    const view = canvas.getBoundingClientRect();
    const inView = [...canvas.querySelectorAll("[data-design-artboard]")].filter((board) => {
      const { left, right, top, bottom } = board.getBoundingClientRect();
      return right > view.left && left < view.right + reach && bottom > view.top && top < view.bottom;
    });
    return inView.map((board) => board.getAttribute("data-design-artboard"));
  }, PAN_STEP_PX * 10);
}

async function medianTime(page: Page, clock: () => Promise<number>, act: (step: number) => Promise<void>) {
  const times: number[] = [];
  for (let step = 0; step < MOVES; step++) {
    const before = await clock();
    await act(step);
    await page.evaluate(() => new Promise(requestAnimationFrame));
    times.push((await clock()) - before);
  }
  return median(times);
}
