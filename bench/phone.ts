import type { CDPSession, Page } from "playwright-core";
import { type Benchmark, median } from "./benchmark";
import { withPage } from "./browser-page";

const DRAGS = 15;
const SMALL = 20;
const LARGE = 1000;

/**
 * The start and the farthest point of each horizontal drag. The finger returns to the start, so that the drag neither
 * opens the row nor closes the screen.
 */
const ROW_DRAG = { from: 300, to: 180 };
const EDGE_DRAG = { from: 4, to: 200 };
/** The vertical position of the drag, within the third row. */
const DRAG_Y = 290;

async function openPhone(page: Page): Promise<CDPSession> {
  await page.setViewportSize({ width: 390, height: 780 });
  const session = await page.context().newCDPSession(page);
  await session.send("Emulation.setTouchEmulationEnabled", { enabled: true });
  await session.send("Performance.enable");
  return session;
}

async function drag(session: CDPSession, { from, to }: typeof ROW_DRAG, atTurn?: () => Promise<void>): Promise<void> {
  const touchTo = (type: "touchStart" | "touchMove", x: number) =>
    session.send("Input.dispatchTouchEvent", { type, touchPoints: [{ x, y: DRAG_Y }] });
  await touchTo("touchStart", from);
  for (let step = 1; step <= 20; step += 1) {
    const share = 1 - Math.abs(10 - step) / 10;
    await touchTo("touchMove", from + (to - from) * share);
    if (step === 10) await atTurn?.();
  }
  await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
}

/** Returns the median script time of one drag. */
async function scriptTime(session: CDPSession, path: typeof ROW_DRAG): Promise<number> {
  const read = async () => {
    const { metrics } = await session.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "ScriptDuration")?.value ?? Number.NaN;
  };
  const times: number[] = [];
  for (let run = 0; run < DRAGS; run += 1) {
    const before = await read();
    await drag(session, path);
    times.push((await read()) - before);
  }
  return median(times);
}

const compareRows = (path: typeof ROW_DRAG) => () =>
  withPage("phone-page", async (page) => {
    const session = await openPhone(page);
    const timeWith = async (threads: number) => {
      await page.evaluate((count) => globalThis.showThreads(count), threads);
      return scriptTime(session, path);
    };
    await timeWith(SMALL); // Warm-up run.
    const small = await timeWith(SMALL);
    return (await timeWith(LARGE)) / small;
  });

export const benchmarks: readonly Benchmark[] = [
  {
    name: "dragging a row on the phone: in a list of 1,000 threads against 20",
    limit: 1.3,
    measure: compareRows(ROW_DRAG),
  },
  {
    name: "dragging the edge on the phone: over 1,000 threads against 20",
    limit: 1.3,
    measure: compareRows(EDGE_DRAG),
  },
  {
    name: "elements of other rows that render again while a row or the edge is dragged on the phone",
    limit: 0,
    measure: () =>
      withPage("phone-page", async (page) => {
        const session = await openPhone(page);
        await page.evaluate((count) => globalThis.showThreads(count), LARGE);
        const expectMoved = (selector: string) => async () => {
          await page.locator(`${selector}[style*=translate]`).first().waitFor({ state: "attached" });
        };
        await drag(session, ROW_DRAG, expectMoved("li div"));
        await drag(session, EDGE_DRAG, expectMoved("[data-phone-screen=current]"));
        return page.evaluate(() => globalThis.countRowRenders());
      }),
  },
];
