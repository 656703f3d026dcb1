import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ControlOverlay } from "./control-overlay";
import { startOverlayHelper } from "./overlay-helper";

/** A fake helper that reports two presses of Stop when it is shown. */
const HELPER = `require("node:readline").createInterface({ input: process.stdin }).on("line", (line) => {
  if (JSON.parse(line).kind === "show") console.log('a notice\\n{"kind":"stop"}\\n{"kind":"stop"}');
});`;

const sent: unknown[] = [];
let overlay: ControlOverlay;

beforeEach(() => {
  vi.useFakeTimers();
  sent.length = 0;
  const openHelper = async () => ({ send: (command: unknown) => sent.push(command), close() {} });
  overlay = new ControlOverlay({ openHelper, onStop() {}, onChange() {} });
});
afterEach(() => {
  overlay.dispose();
  vi.useRealTimers();
});

test("stays while an action runs and six seconds longer", async () => {
  overlay.begin();
  await vi.advanceTimersByTimeAsync(600_000);
  overlay.begin();
  overlay.end();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(overlay.isVisible()).toBe(true);
  overlay.end();
  await vi.advanceTimersByTimeAsync(5_999);
  expect(overlay.isVisible()).toBe(true);
  await vi.advanceTimersByTimeAsync(1);
  expect(overlay.isVisible()).toBe(false);
  expect(sent).toEqual([{ kind: "show" }, { kind: "hide" }]);

  overlay.begin();
  overlay.hide();
  overlay.end(); // The stopped action ends late.
  expect([overlay.isVisible(), vi.getTimerCount()]).toEqual([false, 0]);
});

test("frames the window and marks the place of each action while it shows", async () => {
  const rect = { x: 1, y: 2, w: 3, h: 4 };
  overlay.point(5, 6, "click");
  overlay.frame(rect);
  overlay.begin();
  overlay.point(5, 6, "click");
  overlay.point(5, Number.NaN, "click");
  overlay.point(7, 8, "move");
  overlay.frame({ ...rect, w: 0 });
  await vi.advanceTimersByTimeAsync(0);
  expect(sent).toEqual([
    { kind: "show" },
    { kind: "frame", rect },
    { kind: "point", x: 5, y: 6, ripples: true },
    { kind: "point", x: 7, y: 8, ripples: false },
    { kind: "frame", rect: null },
  ]);
});

test("each press of the helper's Stop button counts, and a helper that ended is started again", async () => {
  vi.useRealTimers();
  const onStop = vi.fn();
  let starts = 0;
  const shown = new ControlOverlay({
    onStop,
    onChange() {},
    openHelper: async (events) => {
      starts++;
      return startOverlayHelper(process.execPath, ["-e", starts === 1 ? "" : HELPER], events);
    },
  });
  shown.begin();
  await vi.waitFor(() => {
    shown.begin(); // The bot goes on, so the overlay never hides in between.
    expect(onStop.mock.calls.length).toBeGreaterThanOrEqual(2);
  }, 10_000);
  shown.dispose();
  expect(starts).toBe(2);
});
