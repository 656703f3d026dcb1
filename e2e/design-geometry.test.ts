/* Compares the results of our path functions with how the browser renders the same paths, which are those of real
   icons. */
import * as icons from "@mdi/js";
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { anchorsToPath, pathToAnchors } from "../src/design/model/vector/anchors";
import { BOOLEAN_OPERATIONS, joinShapes } from "../src/design/model/vector/join-shapes";
import { parsePathData } from "../src/design/model/vector/parse-path-data";
import { pathBounds } from "../src/design/model/vector/path-bounds";
import { pathString } from "../src/design/model/vector/path-commands";
import { launchBrowser } from "./browser";

const ICONS = Object.entries(icons).filter(
  (entry, index): entry is [string, string] => index % 24 === 0 && typeof entry[1] === "string",
);
/** The scale at which icons are combined. Icons are 24 units wide. */
const SCALE = 10;

let browser: Browser;
let page: Page;
let originals: Awaited<ReturnType<typeof probePaths>>;

beforeAll(async () => {
  browser = await launchBrowser();
  page = await browser.newPage();
  await page.setContent("<svg><path/></svg>");
  originals = await probePaths(ICONS.map(([, d]) => ({ d, margin: 0.05 })));
});
afterAll(() => browser?.close());

interface Probe {
  readonly d: string;
  /** The grid's origin in path coordinates, and the number of path units per grid unit. */
  readonly x?: number;
  readonly y?: number;
  readonly scale?: number;
  /** The distance from the outline within which points are reported as "?". */
  readonly margin?: number;
}

/** Returns the bounds of each path, and one character per point of a 24 × 24 grid: "#" inside the path, "." outside. */
function probePaths(probes: readonly Probe[]) {
  return page.locator("path").evaluate(
    (path: SVGPathElement, list) =>
      list.map(({ d, x = 0, y = 0, scale = 1, margin = 0 }) => {
        path.setAttribute("d", d);
        const area = Array.from({ length: 24 * 24 }, (_, cell) => {
          const [left, top] = [x + ((cell % 24) + 0.37) * scale, y + (Math.floor(cell / 24) + 0.61) * scale];
          const isInsidePath = (dx: number, dy: number) => path.isPointInFill(new DOMPoint(left + dx, top + dy));
          const isInside = isInsidePath(0, 0);
          const around =
            margin > 0
              ? [isInsidePath(margin, 0), isInsidePath(-margin, 0), isInsidePath(0, margin), isInsidePath(0, -margin)]
              : [];
          if (around.includes(!isInside)) return "?";
          return isInside ? "#" : ".";
        });
        const box = path.getBBox();
        return { bounds: [box.x, box.y, box.width, box.height], area: area.join("") };
      }),
    probes,
  );
}

test("paths keep their bounds and area when they are parsed, turned into anchors and written back", async () => {
  const rewritten = ICONS.map(([, d]) => anchorsToPath(pathToAnchors(parsePathData(d))));
  const results = await probePaths(rewritten.map((commands) => ({ d: pathString(commands) })));
  const wrong = ICONS.filter((_, index) => {
    const [original, result] = [originals[index], results[index]];
    const computed = Object.values(pathBounds(rewritten[index] ?? []) ?? {});
    const isNear = (bounds: number[] = []) =>
      original?.bounds.every((value, side) => Math.abs(value - (bounds[side] ?? Number.NaN)) < 0.03);
    const hasArea = [...(original?.area ?? "")].every((cell, at) => cell === "?" || cell === result?.area[at]);
    return !isNear(result?.bounds) || !isNear(computed) || !hasArea;
  });
  expect(ICONS.length).toBeGreaterThan(300);
  expect(wrong.map(([name]) => name)).toEqual([]);
});

const RULES = {
  union: (a: boolean, b: boolean) => a || b,
  subtract: (a: boolean, b: boolean) => a && !b,
  intersect: (a: boolean, b: boolean) => a && b,
  exclude: (a: boolean, b: boolean) => a !== b,
};

test.each(BOOLEAN_OPERATIONS)("$label holds exactly the points that it should", async ({ id }) => {
  const box = { x: 0, y: 0, width: 24 * SCALE, height: 24 * SCALE };
  const shapes = ICONS.map(([name, d]) => ({
    box,
    layer: { id: name, type: "vector" as const, name, style: {}, viewBox: "0 0 24 24", paths: [{ d }] },
  }));
  const joined = shapes.slice(1).map((_, index) => joinShapes(shapes.slice(index, index + 2), id, id));
  const results = await probePaths(
    joined.map((vector) => ({
      d: vector?.node.paths?.[0]?.d ?? "",
      x: -(vector?.offset.x ?? 0),
      y: -(vector?.offset.y ?? 0),
      scale: SCALE,
    })),
  );
  const wrong = results.flatMap(({ area }, index) => {
    const isRight = [...area].every((cell, at) => {
      const [a, b] = [originals[index]?.area[at], originals[index + 1]?.area[at]];
      return a === "?" || b === "?" || (cell === "#") === RULES[id](a === "#", b === "#");
    });
    return isRight ? [] : `${ICONS[index]?.[0]} and ${ICONS[index + 1]?.[0]}`;
  });
  expect(wrong).toEqual([]);
});
