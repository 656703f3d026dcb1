import type { DesignNode } from "@shared/design/types";
import { expect, test } from "vitest";
import { anchorsToPath, pathToAnchors, removeAnchor, setAnchorHandle } from "./anchors";
import { booleanPaths, ringArea, type Shape } from "./boolean/boolean-paths";
import { joinShapes } from "./join-shapes";
import { maskGroupsForExport } from "./masks";
import { parsePathData } from "./parse-path-data";
import { flattenPathToRings } from "./path-bounds";
import { pathString } from "./path-commands";
import { shapeVectorNode } from "./vector-nodes";

const shape = (d: string): Shape => [{ fillRule: "nonzero", rings: flattenPathToRings(parsePathData(d), 0.25) }];
const square = (x: number, y: number, side = 10) => `M${x} ${y}h${side}v${side}h${-side}z`;

test.each([
  ["overlapping", "union", square(5, 5), [[8, 175]]],
  ["sharing an edge", "union", square(10, 0), [[4, 200]]],
  ["touching at a corner", "union", square(10, 10), [[8, 200]]],
  ["identical", "union", square(0, 0), [[4, 100]]],
  ["identical", "subtract", square(0, 0), []],
  [
    "one inside",
    "subtract",
    square(2, 2, 4),
    [
      [4, 100],
      [4, -16],
    ],
  ],
  ["apart", "intersect", square(20, 0), []],
  ["a line", "union", "M-5 5L30 5", [[4, 100]]],
  ["crossing itself", "intersect", "M0 0L10 10V0L0 10z", [[6, 50]]],
] as const)("a square and a shape, %s: %s", (_, operation, other, pointsAndAreas) => {
  const rings = booleanPaths([shape(square(0, 0)), shape(other)], operation);
  expect(rings.map((ring) => [ring.length, ringArea(ring)])).toEqual(pointsAndAreas);
});

test.each([
  ["union", 20],
  ["union", 4000],
  ["subtract", 20],
  ["intersect", 4000],
] as const)("the %s of two circles of %i px stays round and has few anchors", (operation, size) => {
  const circle = (x: number) => ({
    layer: shapeVectorNode("ellipse", "circle", { width: size, height: size }, { x: false, y: false }).node,
    box: { x, y: 0, width: size, height: size },
  });
  const joined = joinShapes([circle(0), circle(size * 0.6)], operation, "joined");
  const commands = parsePathData(joined?.node.paths?.[0]?.d ?? "").filter(({ c }) => c !== "M" && c !== "Z");
  expect(commands.map(({ c }) => c)).toEqual(commands.map(() => "C"));
  expect(commands.length).toBeLessThan(12);
  const [ring = []] = flattenPathToRings(parsePathData(joined?.node.paths?.[0]?.d ?? ""), 0.01);
  const offset = joined?.offset ?? { x: 0, y: 0 };
  const offCircle = ring.map(({ x, y }) => {
    const distances = [0.5, 1.1].map((center) => Math.hypot(x + offset.x - center * size, y + offset.y - size / 2));
    return Math.min(...distances.map((distance) => Math.abs(distance - size / 2)));
  });
  // A circle made of four cubic curves itself deviates by up to 0.03 % of its radius.
  expect(Math.max(...offCircle)).toBeLessThan(0.03 + size * 0.0002);
});

test.each([
  { drawn: { width: 0, height: 0 }, d: "M0 1 L100 1", offset: { x: 0, y: -1 } },
  { drawn: { width: 1, height: 80 }, d: "M1 0 L1 80", offset: { x: -1, y: 0 } },
])("a flat line gets a box that can be clicked ($d)", ({ drawn, d, offset }) => {
  expect(shapeVectorNode("line", "line", drawn, { x: false, y: false })).toMatchObject({
    node: { paths: [{ d }] },
    offset,
  });
});

test("removing anchors opens a triangle, then removes it; a smooth handle turns its opposite", () => {
  const [triangle] = pathToAnchors(parsePathData("M0 0L10 0L5 5L0 0Z"));
  const line = triangle && removeAnchor(triangle, 0);
  expect(pathString(anchorsToPath(line ? [line] : []))).toBe("M10 0 L5 5");
  expect(line && removeAnchor(line, 0)).toBeNull();

  const curve = { closed: false, anchors: [{ x: 0, y: 0, in: { x: -5, y: 0 }, out: { x: 9, y: 0 } }] };
  expect(setAnchorHandle(curve, 0, "out", { x: 0, y: 20 }, true).anchors[0]?.in).toEqual({ x: 0, y: -5 });
  expect(setAnchorHandle(curve, 0, "out", { x: 0, y: 20 }, false).anchors[0]?.in).toEqual({ x: -5, y: 0 });
});

test("a mask clips the absolute layers after it, unless it has no size in pixels", () => {
  const node = (id: string, style = {}, rest = {}): DesignNode => ({ id, type: "frame", name: id, style, ...rest });
  const placed = { position: "absolute", width: "10px", height: "10px" };
  const children = [
    node("below", placed),
    node("a", placed, { mask: true }),
    node("flow"),
    node("clipped", placed),
    node("b", { ...placed, width: "50%" }, { mask: true }),
    node("free", placed),
  ];
  const exported = maskGroupsForExport(node("root", {}, { children })).children;
  expect(exported?.map(({ id }) => id)).toEqual(["below", "a-mask", "flow", "free"]);
  expect(exported?.[1]).toMatchObject({ style: { "mask-size": "10px 10px" }, children: [{ id: "clipped" }] });
});
