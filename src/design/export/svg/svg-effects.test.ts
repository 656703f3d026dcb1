import { Resvg } from "@resvg/resvg-js";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { expect, test } from "vitest";
import { borderBoxOf } from "./rounded-box";
import { SvgDefinitions } from "./svg-definitions";
import { bordersSvg } from "./svg-effects";
import { layerSvg } from "./svg-layer";

/** Renders the borders of a box of 100 × 60 pixels and returns a function that reads the colour of a pixel. */
function renderBorders(sides: Readonly<Record<string, readonly [width: string, color: string]>>, radius = "0px") {
  const look: Record<string, string> = {};
  for (const [side, [width, color]] of Object.entries(sides)) {
    look[`border-${side}-style`] = "solid";
    look[`border-${side}-width`] = width;
    look[`border-${side}-color`] = color;
  }
  for (const corner of ["top-left", "top-right", "bottom-right", "bottom-left"])
    look[`border-${corner}-radius`] = radius;
  const definitions = new SvgDefinitions({ layers: new Map(), variables: new Map() });
  const shapes = bordersSvg(look, borderBoxOf({ x: 0, y: 0, width: 100, height: 60, look }), definitions).join("");
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="100" height="60">${definitions.markup.join("")}${shapes}</svg>`;
  const { pixels } = new Resvg(svg).render();
  return (x: number, y: number) => pixels.subarray((y * 100 + x) * 4, (y * 100 + x) * 4 + 4).toString("hex");
}

const [RED, BLUE, NOTHING] = ["ff0000ff", "0000ffff", "00000000"];

test("a rounded border with a wider side follows the corners, and each side keeps its colour", () => {
  const thin = ["2px", "#0000ff"] as const;
  const colorAt = renderBorders({ top: thin, right: thin, bottom: thin, left: ["10px", "#ff0000"] }, "20px");
  expect([colorAt(1, 1), colorAt(98, 58), colorAt(50, 30)]).toEqual([NOTHING, NOTHING, NOTHING]);
  expect([colorAt(5, 30), colorAt(6, 10), colorAt(50, 0), colorAt(99, 30)]).toEqual([RED, RED, BLUE, BLUE]);
});

test("a box that consists only of borders is a triangle", () => {
  const clear = ["50px", "rgba(0, 0, 0, 0)"] as const;
  const colorAt = renderBorders({ top: ["60px", "#ff0000"], right: clear, left: clear });
  expect([colorAt(50, 50), colorAt(10, 5), colorAt(10, 50), colorAt(90, 50)]).toEqual([RED, RED, NOTHING, NOTHING]);
});

test.each([
  { overflow: "hidden", lines: 1, isClipped: false },
  { overflow: "hidden", lines: 2, isClipped: true },
  { overflow: "visible", lines: 2, isClipped: false },
])("a text with overflow $overflow and $lines lines in the height of one", ({ overflow, lines, isClipped }) => {
  const look = { "overflow-x": overflow, "overflow-y": overflow };
  const line = (index: number) => ({ left: 0, right: 80, baseline: 16 + 20 * index, runs: [{ text: "Words", look }] });
  const rendered = { x: 0, y: 0, width: 100, height: 20, look, lines: [line(0), line(1)].slice(0, lines) };
  const definitions = new SvgDefinitions({ layers: new Map([["text", rendered]]), variables: new Map() });
  const markup = layerSvg({ id: "text", type: "text", name: "Text", text: "Words", style: {} }, definitions);
  expect(markup?.includes("clip-path")).toBe(isClipped);
});

test("a text with a control character, as copied from a PDF, gives a valid file", () => {
  const look = { "font-size": "16px" };
  const lines = [{ left: 0, right: 80, baseline: 16, runs: [{ text: "state\u0002of", look }] }];
  const rendered = { x: 0, y: 0, width: 100, height: 20, look, lines };
  const definitions = new SvgDefinitions({ layers: new Map([["text", rendered]]), variables: new Map() });
  const markup = layerSvg({ id: "text", type: "text", name: "Text", text: "state\u0002of", style: {} }, definitions);
  expect(markup).toContain("stateof");
  expect(() => new Resvg(`<svg xmlns="http://www.w3.org/2000/svg">${markup}</svg>`)).not.toThrow();
});

test.each(["drop-shadow(rgba(0, 0, 0, 0.5) 0px 4px 8px)", "blur(1px)"])(
  "a straight line with %s is drawn",
  (filter) => {
    const paths = [{ d: "M0 1L80 1", stroke: "#000000", strokeWidth: 2 }];
    const line: DesignNode = { id: "line", type: "vector", name: "Line", viewBox: "0 0 80 2", paths, style: {} };
    const rendered = { x: 10, y: 20, width: 80, height: 2, look: { filter } };
    const definitions = new SvgDefinitions({ layers: new Map([["line", rendered]]), variables: new Map() });
    const markup = layerSvg(line, definitions);
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="100" height="40">${definitions.markup.join("")}${markup}</svg>`;
    const { pixels } = new Resvg(svg).render();
    expect(pixels[(20 * 100 + 50) * 4 + 3]).toBeGreaterThan(100);
  },
);

test.each<DesignStyle>([
  { "clip-path": "circle(30% at 25% 50%)" },
  { "clip-path": "inset(0px calc(100% - 60px) 10px 0% round 20px)" },
  { "clip-path": "polygon(evenodd, 0px 50%, 50% 0px, 50% 100%)" },
  {
    "mask-image": "linear-gradient(to right, rgb(0, 0, 0) 50%, rgba(0, 0, 0, 0) 60%)",
    "clip-path": "ellipse(50% 50%)",
  },
])("%j hides the right side and the corners of a layer", (hiding) => {
  const look = { "background-color": "#ff0000", ...hiding };
  const rendered = { x: 20, y: 10, width: 100, height: 60, look };
  const definitions = new SvgDefinitions({ layers: new Map([["card", rendered]]), variables: new Map() });
  const markup = layerSvg({ id: "card", type: "frame", name: "Card", style: {} }, definitions);
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="140" height="80">${definitions.markup.join("")}${markup}</svg>`;
  const { pixels } = new Resvg(svg).render();
  const alphaAt = (x: number, y: number) => pixels[(y * 140 + x) * 4 + 3];
  expect([alphaAt(50, 40), alphaAt(115, 40), alphaAt(21, 11), alphaAt(21, 68)]).toEqual([255, 0, 0, 0]);
});
