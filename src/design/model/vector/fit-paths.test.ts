import type { DesignNode, DesignStyle } from "@shared/design/types";
import { expect, test } from "vitest";
import { fitVectorPaths } from "./fit-paths";
import { parsePathData } from "./parse-path-data";
import { pathString } from "./path-commands";

test.each([
  ["m10 10 20 20h5V0", "M10 10 L30 30 L35 30 L35 0"],
  ["M0 0 L10 0 Z m5 5", "M0 0 L10 0 Z M5 5"],
  ["M0 0 10 10 X 5 5", "M0 0 L10 10"],
  ["M.5.5-1e1,2L3", "M0.5 0.5 L-10 2"],
  ["10 10", ""],
  ["M0 0C0 5 5 9 9 9s9 9 9 0", "M0 0 C0 5 5 9 9 9 C13 9 18 18 18 9"],
  ["M0 0Q3 6 6 0T12 0", "M0 0 C2 4 4 4 6 0 C8 -4 10 -4 12 0"],
  ["M0 0a25 25 0 1150 0", "M0 0 C0 -13.81 11.19 -25 25 -25 C38.81 -25 50 -13.81 50 0"],
  ["M10 0A10 10 0 0 0 0 10", "M10 0 C4.48 0 0 4.48 0 10"],
  ["M0 0A0 5 0 0 0 9 9A5 5 0 0 0 9 9", "M0 0 L9 9"],
])("parses %s", (data, absolute) => {
  expect(pathString(parsePathData(data))).toBe(absolute);
});

test("paths are rewritten at a pixel size, and stretched at any other", () => {
  const paths = [{ d: "M10 0L110 100", stroke: "red" }];
  const vector = (style: DesignStyle): DesignNode => ({
    id: "v",
    type: "vector",
    name: "",
    style,
    viewBox: "10 0 100 100",
    paths,
  });
  expect(fitVectorPaths(vector({ width: "200px", height: "100px" }))).toEqual({
    viewBox: "0 0 200 100",
    stretch: false,
    paths: [{ d: "M0 0 L200 100", stroke: "red" }],
  });
  expect(fitVectorPaths(vector({ height: "100px" }))).toEqual({ viewBox: "10 0 100 100", stretch: true, paths });
});
