import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test, vi } from "vitest";
import { WindowStateStore } from "./window-state-store";

const SCREEN = { x: 0, y: 0, width: 2560, height: 1400 };
const BOUNDS = { x: 120, y: 90, width: 1000, height: 700 };

const folder = mkdtempSync(join(tmpdir(), "orvane-window-"));
afterAll(() => rmSync(folder, { recursive: true }));

test("a window that opens maximised is zoomed for that width, and un-maximises to its previous bounds", async () => {
  writeFileSync(join(folder, "window-state.json"), JSON.stringify({ bounds: BOUNDS, maximized: true }));
  const maximized = { bounds: SCREEN, state: "maximized" } as const;
  const moveTo = vi.fn(async () => {});
  const windowState = new WindowStateStore(folder);
  await windowState.restore({
    readPlace: async () => maximized,
    workAreas: async () => [SCREEN],
    setState: vi.fn(),
    moveTo,
  });
  windowState.savePlace(maximized);
  windowState.writeWindowState();
  expect(new WindowStateStore(folder).defaultZoom).toBe(1.25);

  windowState.savePlace({ bounds: SCREEN, state: "normal" });
  // A resize by the user, which must not be undone.
  windowState.savePlace({ bounds: { ...BOUNDS, width: 900 }, state: "normal" });
  windowState.writeWindowState();
  expect(moveTo.mock.calls).toEqual([[BOUNDS]]);
  expect(new WindowStateStore(folder).defaultZoom).toBe(1);
});
