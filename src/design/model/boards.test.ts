import { normalizeManifest } from "@shared/design/manifest";
import { blankArtboard } from "@shared/design/starter";
import type { DesignNode } from "@shared/design/types";
import { expect, test } from "vitest";
import { frame, text } from "../test-design";
import { moveArtboardsToPage, tidyArtboards } from "./arrange-boards";
import { trackBoardBuilds } from "./board-build-states";
import { movePage } from "./pages";

const board = (id: string, x: number, y: number, width = 400) => ({ id, name: id, x, y, width, height: 800 });
const MANIFEST = normalizeManifest({
  pages: [
    { id: "one", artboards: [board("a", 500, 300), board("b", 1000, 350)] },
    { id: "two", artboards: [board("c", 0, -40)] },
    { id: "empty" },
  ],
});

test("tidying gives each width class rows of its own", () => {
  const phones = Array.from({ length: 9 }, (_, index) => board(`phone-${index}`, 10 + index * 50, 20));
  const positions = tidyArtboards([board("desktop", 30, 60, 1440), ...phones]);
  expect(["phone-0", "phone-7", "phone-8", "desktop"].map((id) => positions.get(id))).toEqual([
    { x: 10, y: 20 },
    { x: 10 + 7 * 480, y: 20 },
    { x: 10, y: 940 },
    { x: 10, y: 1860 },
  ]);
});

test("boards keep their layout on another page, and pages move within the list", () => {
  const movedTo = (page: string, index: number) =>
    moveArtboardsToPage(MANIFEST, ["a", "b"], page).pages[index]?.artboards;
  expect(movedTo("two", 1)).toEqual([board("c", 0, -40), board("a", 480, -40), board("b", 980, 10)]);
  expect(movedTo("empty", 2)).toEqual([board("a", 0, 0), board("b", 500, 50)]);
  expect(movedTo("two", 0)).toEqual([]);
  expect(moveArtboardsToPage(MANIFEST, ["a"], "one")).toBe(MANIFEST);
  expect(movePage(MANIFEST, "one", 9).pages.map(({ id }) => id)).toEqual(["two", "empty", "one"]);
});

test("a board that an agent changed is building for six seconds", () => {
  const snapshot = (trees: Record<string, DesignNode>) => ({
    manifest: MANIFEST,
    artboards: new Map(Object.entries(trees)),
    errors: new Map(),
    tokens: "",
  });
  const before = snapshot({ a: frame("root"), c: frame("root") });
  const progress = trackBoardBuilds();
  const latest = snapshot({ a: frame("root", [text("new")]), b: blankArtboard("b"), c: frame("root") });
  const statesAt = (now: number) => progress(before, latest, now).boards.map(({ id, state }) => `${id} ${state}`);
  expect(statesAt(1_000)).toEqual(["a building", "b next"]);
  expect(statesAt(6_999)).toEqual(["a building", "b next"]);
  expect(statesAt(7_000)).toEqual(["a done", "b next"]);
  expect(progress(before, latest, 9_000).lastChange).toBe(1_000);
});
