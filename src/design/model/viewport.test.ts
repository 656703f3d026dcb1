import type { DesignArtboard } from "@shared/design/types";
import { expect, test, vi } from "vitest";
import { createViewportStore, fitToView, toPagePoint, zoomAbout } from "./viewport";
import { visibleBoards } from "./visible-boards";

const BOX = { x: 100, y: 100, width: 200, height: 100 };

test("a zoom keeps the page point under the pointer, and at the limit it wakes no listener", () => {
  const store = createViewportStore({ x: 30, y: -20, zoom: 2 });
  const pointer = { x: 200, y: 100 };
  const before = toPagePoint(pointer, store.get());
  store.set((view) => zoomAbout(view, 100, pointer.x, pointer.y));
  expect(store.get().zoom).toBe(16);
  expect(toPagePoint(pointer, store.get())).toEqual(before);

  const listener = vi.fn();
  store.subscribe(listener);
  store.set((view) => zoomAbout(view, 2, 7, 7));
  store.set({ ...store.get() });
  expect(listener).not.toHaveBeenCalled();
});

test.each([
  { boxes: [], width: 800, view: { x: 400, y: 300, zoom: 1 } },
  { boxes: [BOX], width: 800, view: { x: 200, y: 150, zoom: 1 } },
  { boxes: [BOX], width: 260, view: { x: 30, y: 225, zoom: 0.5 } },
  { boxes: [BOX], width: 100, view: { zoom: 0.02 } },
])("fits $boxes.length boxes into a width of $width", ({ boxes, width, view }) => {
  expect(fitToView(boxes, width, 600)).toMatchObject(view);
});

test("boards are rendered within a margin, within twice that once rendered, and always when forced", () => {
  const boards = [1400, 1900, 2100].map((x): DesignArtboard => ({ ...BOX, x, id: `at-${x}`, name: "" }));
  const visiblePositions = (forced: string[], before: DesignArtboard[], width = 1000) =>
    visibleBoards(boards, { x: 0, y: 0, zoom: 1 }, { width, height: 500 }, forced, before).map(({ x }) => x);
  expect(visiblePositions([], [])).toEqual([1400]);
  expect(visiblePositions([], boards)).toEqual([1400, 1900]);
  expect(visiblePositions(["at-2100"], [], 0)).toEqual([2100]);
});
